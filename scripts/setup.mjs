import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

import { chromiumPath } from './chromium.mjs';
import { postgresFolder } from './postgres.mjs';
import { start } from './processes.mjs';
import { showProgress } from './progress.mjs';

const ROOT = fileURLToPath(new URL('..', import.meta.url));

/** The oldest version that React Native's own tools run on. */
const OLDEST_NODE = [20, 19, 4];

export function requireNode() {
  const version = process.versions.node.split('.').map(Number);
  const differences = OLDEST_NODE.map((part, index) => version[index] - part);
  if ((differences.find((difference) => difference !== 0) ?? 0) < 0) {
    stopWith(`This needs Node ${OLDEST_NODE.join('.')} or newer, but runs on ${process.version}.`);
  }
}

/** Installs the packages of package-lock.json, unless exactly these versions are there. */
export async function installPackages() {
  if (packagesAreInstalled()) return;
  const npm = process.env.npm_execpath;
  const [command, ...before] = npm ? [process.execPath, npm] : ['npm'];
  const installing = start(command, [...before, 'ci', '--no-audit', '--no-fund']);
  const done = showProgress('Installing packages');
  const code = await installing.ended;
  done();
  if (code !== 0) stopWith(`${installing.output}\nThe packages could not be installed.`);
}

function packagesAreInstalled() {
  const installedLock = path.join(ROOT, 'node_modules/.package-lock.json');
  if (!existsSync(installedLock)) return false;
  const installed = readPackages(installedLock);
  const wanted = Object.entries(readPackages(path.join(ROOT, 'package-lock.json')));
  return wanted.every(
    // Optional packages may be missing, as some are for other kinds of machines.
    ([name, { version, optional }]) => name === '' || optional || installed[name]?.version === version,
  );
}

function readPackages(lock) {
  return JSON.parse(readFileSync(lock, 'utf8')).packages;
}

/**
 * Installs Chromium with Debian's package manager if there is no such browser yet. If that doesn't work, the program ends
 * and tells what to install.
 */
export async function installChromium() {
  // Ubuntu's Chromium can't read the videos that stand in for a camera.
  if (!chromiumPath() && !isUbuntu()) await installWithApt('Chromium', 'chromium');
  if (!chromiumPath()) {
    stopWith(
      'The browser journeys need Chrome: "npx playwright install chrome" installs it. ' +
        'If it is installed, set CHROMIUM to its program.',
    );
  }
}

function isUbuntu() {
  const release = '/etc/os-release';
  return existsSync(release) && /^ID=ubuntu$/m.test(readFileSync(release, 'utf8'));
}

/** Installs a PostgreSQL server with Debian's package manager. Returns whether there is one now. */
export async function installPostgres() {
  if (!postgresFolder()) await installWithApt('PostgreSQL', 'postgresql');
  return postgresFolder() !== undefined;
}

async function installWithApt(title, name) {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n'];
  const [command, ...before] = [...asRoot, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get'];
  if (spawnSync(command, [...before, '--version']).status !== 0) return;
  const done = showProgress(`Installing ${title}`);
  await start(command, [...before, 'update']).ended;
  await start(command, [...before, 'install', '-y', name]).ended;
  done();
}

export function stopWith(message) {
  console.error(message);
  process.exit(1);
}
