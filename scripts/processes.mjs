import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const GRACE_MS = 5000;

const running = new Set();
// Nothing stays behind, not even after a crash of this program.
process.once('exit', () => signalAll('SIGINT'));

/** Starts a program in a process group of its own, so that it can be ended with all that it starts in turn. */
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

/** Ends all that was started here, politely first. */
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
    // It has just ended by itself.
  }
}

/** Ctrl+C and the like end everything that was started here, then this program. */
export function stopOnSignals() {
  const stop = (code) => {
    // Whatever waits for an answer of theirs fails now.
    process.on('uncaughtException', () => {});
    void stopAll().then(() => process.exit(code));
  };
  for (const [signal, code] of Object.entries({ SIGHUP: 129, SIGINT: 130, SIGTERM: 143 })) {
    process.once(signal, () => stop(code));
  }
  // The shell between npm and this program keeps a signal sent to npm to itself, and leaves this an orphan.
  const parent = process.ppid;
  const orphaned = () => process.ppid !== parent && stop(143);
  if (process.env.npm_lifecycle_event) setInterval(orphaned, 500).unref();
}
