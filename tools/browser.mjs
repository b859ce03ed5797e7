import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, join } from 'node:path';

// Chrome is preferred, because a Chromium that was installed as a snap can't read the temporary folder with the phone's
// package.
const names = ['google-chrome-stable', 'google-chrome', 'chrome', 'chromium', 'chromium-browser'];
const macApps = ['Chromium', 'Google Chrome'].map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
const windowsApps = ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData']
  .map((name) => process.env[name])
  .filter(Boolean)
  .map((folder) => join(folder, 'Google/Chrome/Application/chrome.exe'));

/** Path of the browser for tests: the one in the variable CHROMIUM, or the first one installed. */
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

function findPlaywrightBrowser() {
  try {
    return [createRequire(import.meta.url)('playwright-core').chromium.executablePath()];
  } catch {
    return [];
  }
}

/** Installs Chromium from Debian's packages. Returns whether a browser was found afterwards. */
export function installBrowser() {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n'];
  const apt = (...args) => {
    const [program, ...rest] = [...asRoot, 'apt-get', ...args];
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    return spawnSync(program, rest, { stdio: ['ignore', 'ignore', 'inherit'], env }).status === 0;
  };
  console.log('Installing Chromium…');
  // The package lists may be missing or out of date. If this update fails for one package source, the installation may
  // still work.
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
