// Runs before `npm start`, `npm test` and `npm run build`. Packages may still be missing and Node may be old, so this
// is plain JavaScript without packages.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { findBrowser, installBrowser } from './browser.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));

if (Number(process.versions.node.split('.')[0]) < 20) {
  stop(`Node ${process.versions.node} is too old: install Node 20 or newer.`);
}
if (!hasAllPackages()) {
  console.log('Installing packages…');
  const { status } = spawnSync('npm', ['install', '--no-save', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) stop('The packages could not be installed: the lines above say why.');
}
if (process.argv.includes('--browser') && !findBrowser() && !installBrowser()) {
  stop(
    "No browser was found: install Chrome or Chromium, run `npx playwright install --with-deps chromium`, or set CHROMIUM to a browser's path.",
  );
}

/**
 * Compares npm's list of installed packages with the required ones. npm writes that list last, so an interrupted
 * installation is noticed.
 */
function hasAllPackages() {
  const installed = readPackages('node_modules/.package-lock.json');
  if (!installed || !existsSync(`${root}/node_modules/.bin/node`)) return false;
  return Object.entries(readPackages('package-lock.json') ?? {}).every(
    ([path, { version, optional, devOptional }]) =>
      path === '' || optional || devOptional || installed[path]?.version === version,
  );
}

function readPackages(file) {
  try {
    return JSON.parse(readFileSync(`${root}/${file}`, 'utf8')).packages;
  } catch {
    return undefined;
  }
}

function stop(sentence) {
  console.error(`\n${sentence}`);
  process.exit(1);
}
