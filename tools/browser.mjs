import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, join } from 'node:path';

// Chrome first: a Chromium from a snap can't read the temporary folder that tests open the phone's package from.
const names = ['google-chrome-stable', 'google-chrome', 'chrome', 'chromium', 'chromium-browser'];
const macApps = ['Chromium', 'Google Chrome'].map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
const windowsApps = ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData']
  .map((name) => process.env[name])
  .filter(Boolean)
  .map((folder) => join(folder, 'Google/Chrome/Application/chrome.exe'));

/** The browser that tests drive: the one named by CHROMIUM, else the first one installed. */
export function findBrowser() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return [
    ...names.flatMap((name) => folders.map((folder) => join(folder, name))),
    ...macApps,
    ...windowsApps,
    ...findPlaywrightBrowser(),
  ].find(isProgram);
}

/** The browser that `npx playwright install chromium` has downloaded, if any. */
function findPlaywrightBrowser() {
  try {
    return [createRequire(import.meta.url)('playwright-core').chromium.executablePath()];
  } catch {
    return [];
  }
}

/** Installs Chromium from Debian's packages; says whether a browser is there afterwards. */
export function installBrowser() {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n'];
  const apt = (...args) => {
    const [program, ...rest] = [...asRoot, 'apt-get', ...args];
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    return spawnSync(program, rest, { stdio: ['ignore', 'ignore', 'inherit'], env }).status === 0;
  };
  console.log('Installing Chromium…');
  // A fresh machine has no package lists yet; one with old lists needs them renewed. One dead package source among
  // several must not end the installation.
  apt('update');
  return apt('install', '-y', '--no-install-recommends', 'chromium') && !!findBrowser();
}

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
