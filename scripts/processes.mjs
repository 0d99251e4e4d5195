import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const GRACE_MS = 5000;

const running = new Set();
// The programs that were started here end with this one, even after a crash.
process.once('exit', () => signalAll('SIGINT'));

/** Except on Windows, a program gets a process group of its own, so that all that it starts can be ended with it. */
export function start(command, args, environment = {}) {
  const child = spawn(command, args, {
    cwd: ROOT,
    env: { ...process.env, ...environment },
    stdio: ['ignore', 'pipe', 'pipe'],
    detached: process.platform !== 'win32',
  });
  child.output = '';
  child.stdout.setEncoding('utf8').on('data', (text) => (child.output += text));
  child.stderr.setEncoding('utf8').on('data', (text) => (child.output += text));
  child.ended = new Promise((resolve) => {
    child.once('error', (error) => {
      child.output += `${error.message}\n`;
      resolve(127);
    });
    child.once('close', (code) => resolve(code ?? 1));
  });
  running.add(child);
  void child.ended.then(() => running.delete(child));
  return child;
}

/** Asks all programs that were started here to end, and kills those that don't. */
export async function stopAll() {
  const ended = Promise.all([...running].map((child) => child.ended));
  running.forEach((child) => (child.isStopped = true));
  signalAll('SIGINT');
  const impatience = setTimeout(signalAll, GRACE_MS, 'SIGKILL');
  await ended;
  clearTimeout(impatience);
}

function signalAll(signal) {
  for (const child of running) signalGroup(child, signal);
}

export function signalGroup(child, signal) {
  try {
    if (process.platform === 'win32') child.kill(signal);
    else process.kill(-child.pid, signal);
  } catch {
    // The process has just ended by itself.
  }
}

/** Ctrl+C and the like end everything that was started here, then this program. */
export function stopOnSignals() {
  const stop = (code) => {
    // Requests to the programs that end now fail, which must not crash this one.
    process.on('uncaughtException', () => {});
    void stopAll().then(() => process.exit(code));
  };
  for (const [signal, code] of Object.entries({ SIGHUP: 129, SIGINT: 130, SIGTERM: 143 })) {
    process.once(signal, () => stop(code));
  }
  // npm runs this program in a shell, which doesn't pass on signals. When npm is ended, this program notices it by its new
  // parent.
  const parent = process.ppid;
  const orphaned = () => process.ppid !== parent && stop(143);
  if (process.env.npm_lifecycle_event) setInterval(orphaned, 500).unref();
}
