import net from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import util from 'node:util';

import { start, stopAll, stopOnSignals } from './processes.mjs';
import { showProgress } from './progress.mjs';
import { installPackages, requireNode, stopWith } from './setup.mjs';

requireNode();
const LOOPBACK = '127.0.0.1';
/**
 * Matches what web pages write to their console, up to the next message of another kind. Browsers show these messages
 * themselves, so they are left out here. Those of phones show only here.
 */
const FROM_BROWSERS = /^Web  [A-Z]+ .*\n(?:(?!(?:\w+ )? [A-Z]+ |\w+ Bundl).*\n)*/gm;
const { values: settings } = util.parseArgs({
  options: {
    port: { type: 'string', default: '8081' },
    'backend-port': { type: 'string', default: '54321' },
    data: { type: 'string', default: '.data' },
    // With this machine's address in the local network, phones can open the app. Without it, only this machine can.
    host: { type: 'string', default: LOOPBACK },
  },
});
const isOpenToPhones = settings.host !== LOOPBACK;
const address = `http://${isOpenToPhones ? settings.host : 'localhost'}:${settings.port}`;

stopOnSignals();
await requireFreePort('port');
await requireFreePort('backend-port');
await installPackages();

const backendStarts = startBackend();
const app = startApp();
const backend = await backendStarts;
await buildFirstPage();
await printWelcome();
app.stdout.on('data', (text) => process.stdout.write(text.replace(FROM_BROWSERS, '')));
app.stderr.pipe(process.stderr);

async function requireFreePort(name) {
  const port = Number(settings[name]);
  const answers = await Promise.all([canConnect(LOOPBACK, port), canConnect(settings.host, port)]);
  if (answers.includes(true)) {
    stopWith(
      `Port ${port} is taken: end what uses it, or choose another with npm start -- --${name} ${port + 1}`,
    );
  }
}

function canConnect(host, port) {
  const socket = net.connect(port, host);
  return new Promise((resolve) => {
    socket.once('connect', () => resolve(true)).once('error', () => resolve(false));
  }).finally(() => socket.destroy());
}

async function startBackend() {
  const { host, data, 'backend-port': port } = settings;
  const options = ['--host', host, '--port', port, '--data', data];
  const program = ['--stack-size=4000', '--import', 'tsx', 'backend/local/main.ts'];
  const child = start(process.execPath, [...program, ...options]);
  endWith(child, 'The local back end');
  let printed = null;
  while (!printed) {
    await wait(50);
    printed = /Address: +(\S+)\n.*\nService key: +(\S+)\n/.exec(child.output);
    // The back end first prints what a change of the schema has done to the tables, and then its address.
    const [told] = /^(?:(?!Address:).*\n)*/.exec(child.output);
    process.stdout.write(told);
    child.output = child.output.slice(told.length);
  }
  child.stdout.pipe(process.stdout);
  child.stderr.pipe(process.stderr);
  return { url: printed[1], serviceKey: printed[2] };
}

function startApp() {
  const backendUrl = `http://${settings.host}:${settings['backend-port']}`;
  const options = ['--port', settings.port, ...(isOpenToPhones ? [] : ['--localhost'])];
  const child = start(process.execPath, ['node_modules/expo/bin/cli', 'start', ...options], {
    EXPO_OFFLINE: '1',
    EXPO_NO_TELEMETRY: '1',
    // `.env` files hold a real project's settings, which are for builds made by hand.
    EXPO_NO_DOTENV: '1',
    EXPO_PUBLIC_SUPABASE_URL: backendUrl,
    EXPO_PUBLIC_BUBBLE_API_BASE_URL: `${backendUrl}/api/1.1/obj`,
    EXPO_PUBLIC_BUBBLE_WF_BASE_URL: `${backendUrl}/api/1.1/wf`,
    REACT_NATIVE_PACKAGER_HOSTNAME: settings.host,
  });
  endWith(child, "The app's server");
  return child;
}

/** If the back end or the app's server ends, this ends the other one too, as neither is of use alone. */
function endWith(child, name) {
  void child.ended.then(async () => {
    if (child.isStopped) return;
    console.error(`\n${child.output}${name} has ended.`);
    await stopAll();
    process.exit(1);
  });
}

/** Requests the app's script before any browser does, so that the first page opens at once. */
async function buildFirstPage() {
  let percent = 0;
  const done = showProgress('Building the app', () => `${percent} %`);
  let page = null;
  while (!(page = await fetch(address).catch(() => null))) await wait(100);
  const [, script] = /<script src="([^"]+)"/.exec(await page.text());

  const answer = await fetch(new URL(script, address), { headers: { accept: 'multipart/mixed' } });
  let failure = '';
  for await (const part of answer.body.pipeThrough(new TextDecoderStream())) {
    percent = /"percent":(\d+)/.exec(part)?.[1] ?? percent;
    if (failure || /X-Http-Status: [45]/.test(part)) failure += part;
  }
  done();
  if (failure) console.error(`\n${JSON.parse(/\{.*\}/s.exec(failure)[0]).message}`);
}

async function printWelcome() {
  const answer = await fetch(`${backend.url}/local/people`, { headers: { apikey: backend.serviceKey } });
  const { password, people } = await answer.json();
  console.log(`
Open ${address}${isOpenToPhones ? ` or, in Expo Go on a phone, exp://${settings.host}:${settings.port}` : ''}

Everybody's password is ${password}:
${people.map(({ email, work }) => `  ${email.padEnd(22)} ${work}`).join('\n')}

Mails stay here: ${backend.url}/local/mail?apikey=${backend.serviceKey}
A phone outside: ${backend.url}/local/phone?apikey=${backend.serviceKey}

Ctrl+C stops everything.`);
}
