/*
 * Starts the project's scripts as separate processes and checks how they come up and how they end
 * on Ctrl+C. The first test runs the whole program on two ports from `freePort`, waits for its
 * printed message, uses the app and then interrupts it. The second interrupts a small program that
 * hangs in a request. In both, the exit is awaited before the results are judged.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createServer, type AddressInfo } from 'node:net';
import path from 'node:path';

import { expect, test } from '@playwright/test';

test('npm start serves the app with its back end, and ends both', async ({ page }, testInfo) => {
  // A busy machine may need many minutes to build the app.
  test.setTimeout(0);
  const port = await freePort();
  const backendPort = await freePort();
  const options = ['--port', port, '--backend-port', backendPort, '--data', testInfo.outputPath('data')];
  const start = spawn(process.execPath, ['scripts/start.mjs', ...options], {
    cwd: path.join(__dirname, '..'),
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // Listens before anything can go wrong. If the program dies early, the race below ends as well,
  // and the checks show what it had printed instead of waiting without end.
  const ended = once(start, 'exit');
  try {
    let printed = '';
    const serves = new Promise<void>((resolve) => {
      start.stdout.on('data', (text) => {
        // Output comes in pieces that may split a word, so the search runs over everything printed
        // so far.
        printed += text;
        if (printed.includes('Ctrl+C')) resolve();
      });
    });
    await Promise.race([serves, ended]);
    expect(printed).toContain('Ctrl+C');
    expect(printed).toContain('maya@sentrova.test');

    await page.goto(`http://localhost:${port}`);
    await expect(page.getByRole('heading', { name: 'Get alerts when you need them most' })).toBeVisible();
    // The browser sets this only if the page came with the headers for cross-origin isolation, so
    // it checks what the server sends.
    expect(await page.evaluate(() => crossOriginIsolated)).toBe(true);
  } finally {
    start.kill('SIGINT');
    // The ports can be expected to refuse connections only once the program has exited.
    await ended;
  }
  await expect(fetch(`http://127.0.0.1:${port}`)).rejects.toThrow();
  await expect(fetch(`http://127.0.0.1:${backendPort}`)).rejects.toThrow();
});

test('who presses Ctrl+C while the app is built reads no complaints', async () => {
  // This server begins an answer and never ends it.
  const server = `const server = require('http').createServer((_, answer) => answer.write('…'));
    server.listen(0, '127.0.0.1', () => console.log('http://127.0.0.1:' + server.address().port));`;
  // The program has to be stuck in the middle of reading an answer when the signal comes. It polls
  // until the server has printed its address, and its last loop can't finish because the server
  // never ends the body.
  const waiting = `import { start, stopOnSignals } from './scripts/processes.mjs';
    stopOnSignals();
    const server = start(process.execPath, ['-e', ${JSON.stringify(server)}]);
    while (!server.output) await new Promise((resolve) => setTimeout(resolve, 20));
    const answer = await fetch(server.output.trim());
    console.log('waits');
    for await (const part of answer.body);`;
  const program = spawn(process.execPath, ['--input-type=module', '-e', waiting], {
    cwd: path.join(__dirname, '..'),
  });
  let complaints = '';
  program.stderr.on('data', (text) => (complaints += text));
  await once(program.stdout, 'data');
  program.kill('SIGINT');
  // 130 is 128 plus 2, the number of SIGINT. The null says that the program exited by itself and
  // wasn't killed by the signal.
  expect(await once(program, 'exit')).toEqual([130, null]);
  expect(complaints).toBe('');
});

/**
 * Listening on port 0 makes the system pick an unused port. The result is a string because it goes
 * into the arguments of `spawn`.
 */
async function freePort(): Promise<string> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  return String(port);
}
