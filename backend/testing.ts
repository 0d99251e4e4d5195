import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import type { Socket } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { createClient, type SupabaseClient, type WebSocketLikeConstructor } from '@supabase/supabase-js';
import { WebSocket } from 'ws';

import type { Fault } from './local/faults';
import { DEMO_PASSWORD } from './local/local';

const ROOT = path.join(__dirname, '..');
/** The same arguments as `npm start` passes to Node. */
const NODE_ARGUMENTS = ['--stack-size=4000', '--import', 'tsx'];

export { DEMO_PASSWORD };

export interface TestBackend {
  url: string;
  publicKey: string;
  serviceKey: string;
  /** The back end's data folder. */
  folder: string;
  /** The published client with the public key, and nobody signed in. */
  client(): SupabaseClient;
  /** The published client with the service key, which no policies restrict. */
  serviceClient(): SupabaseClient;
  /** The published client with this person signed in. */
  signedIn(email: string, password?: string): Promise<SupabaseClient>;
  fault(fault: Fault): Promise<void>;
  liftFaults(): Promise<void>;
  stop(): Promise<void>;
}

export interface Push {
  title: string;
  body: string;
  data: Record<string, unknown>;
}

/** Gives this person a phone, `tab-1`. Returns the list of its pushes, which grows as they arrive. */
export async function givePhone(backend: TestBackend, person: SupabaseClient): Promise<Push[]> {
  const pushes: Push[] = [];
  const { data } = await person.auth.getUser();
  const phone = { user_id: data.user!.id, expo_push_token: 'tab-1', platform: 'android' };
  await person.from('device_tokens').insert(phone).throwOnError();
  await new Promise<void>((resolve) =>
    backend
      .client()
      .channel('push:tab-1')
      .on('broadcast', { event: 'push' }, ({ payload }) => pushes.push(payload))
      .subscribe((status) => status === 'SUBSCRIBED' && resolve()),
  );
  return pushes;
}

export interface SingleBackend extends TestBackend {
  /**
   * Ends the process at once, as a power cut would, and starts it again on the same data. `meanwhile` can change the data in
   * between. Returns what the new process prints.
   */
  crash(meanwhile?: () => void): Promise<string>;
}

interface TestOptions {
  /** A folder with a build of the app, which the back end serves at its own address. */
  app?: string;
}

interface SingleOptions extends TestOptions {
  schema?: string;
  environment?: Record<string, string>;
  /** Runs the scheduled server functions, which would surprise most tests. */
  schedule?: boolean;
}

/** Starts a back end in a process of its own: on a free port, with a new data folder that `stop` removes. */
export async function startTestBackend(options: SingleOptions = {}): Promise<SingleBackend> {
  const folder = newFolder();
  let running = await launch(folder, options, 0);
  const backend = reach(running, folder, () => end(running.process, 'SIGKILL'));
  return {
    ...backend,
    async crash(meanwhile) {
      await end(running.process, 'SIGKILL');
      meanwhile?.();
      running = await launch(folder, options, Number(new URL(backend.url).port));
      return running.printed;
    },
  };
}

export interface TestBackends {
  start(options?: TestOptions): Promise<TestBackend>;
  stop(): Promise<void>;
}

/** Runs the back ends of many test files in one process. Each has its own data, and most start in a quarter of the time. */
export function shareTestBackends(): TestBackends {
  const host = spawn(process.execPath, [...NODE_ARGUMENTS, path.join(ROOT, 'backend/local/hostTests.ts')], {
    cwd: ROOT,
    stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
  });
  // The process and its channels don't keep the test runner's worker from ending, and the process ends with the worker.
  host.unref();
  host.channel?.unref();
  (host.stderr as Socket).unref();
  let complaints = '';
  host.stderr!.on('data', (text) => (complaints = (complaints + text).slice(-10_000)));

  function ask<Answer>(question: HostQuestion): Promise<Answer> {
    host.channel?.ref();
    return new Promise<Answer>((resolve, reject) => {
      const hear = (message: HostAnswer) => {
        if (message.folder !== question.folder) return;
        finish();
        if (message.failure) reject(new Error(message.failure));
        else resolve(message as Answer);
      };
      const despair = () => {
        finish();
        reject(new Error(`The back ends have ended:\n${complaints}`));
      };
      const finish = () => {
        host.off('message', hear).off('exit', despair);
        host.channel?.unref();
      };
      host.on('message', hear).once('exit', despair);
      host.send(question);
    });
  }

  return {
    async start({ app } = {}) {
      const folder = newFolder();
      const running = await ask<Address>({ do: 'start', folder, app });
      return reach(running, folder, () => ask({ do: 'stop', folder }));
    },
    async stop() {
      if (!host.connected) return;
      const ended = once(host, 'exit');
      host.disconnect();
      await ended;
    },
  };
}

export type HostQuestion = { do: 'start'; folder: string; app?: string } | { do: 'stop'; folder: string };

export interface HostAnswer extends Partial<Address> {
  folder: string;
  failure?: string;
}

interface Address {
  url: string;
  publicKey: string;
  serviceKey: string;
}

const newFolder = () => mkdtempSync(path.join(tmpdir(), 'sentrova-'));

/** What tests can do with the running back end at this address. */
function reach(
  { url, publicKey, serviceKey }: Address,
  folder: string,
  close: () => Promise<unknown>,
): TestBackend {
  const headers = { apikey: serviceKey, 'content-type': 'application/json' };
  const clients: SupabaseClient[] = [];

  function client(key = publicKey): SupabaseClient {
    const made = createClient(url, key, {
      auth: { persistSession: false, autoRefreshToken: false },
      // Node 20 has no WebSocket of its own.
      realtime: { transport: WebSocket as unknown as WebSocketLikeConstructor },
    });
    clients.push(made);
    return made;
  }

  return {
    url,
    publicKey,
    serviceKey,
    folder,
    client: () => client(),
    serviceClient: () => client(serviceKey),
    async signedIn(email, password = DEMO_PASSWORD) {
      const signedIn = client();
      const { error } = await signedIn.auth.signInWithPassword({ email, password });
      if (error) throw error;
      return signedIn;
    },
    async fault(fault) {
      await fetch(`${url}/local/faults`, { method: 'POST', headers, body: JSON.stringify(fault) });
    },
    async liftFaults() {
      await fetch(`${url}/local/faults`, { method: 'DELETE', headers });
    },
    async stop() {
      // Removing channels leaves a timer that runs for ten seconds, so only clients that have channels do it.
      const listening = clients.filter((made) => made.getChannels().length > 0);
      await Promise.all(listening.map((made) => made.removeAllChannels()));
      await close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

async function end(child: ChildProcess, signal: NodeJS.Signals): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null) return;
  const ended = once(child, 'exit');
  child.kill(signal);
  await ended;
}

/**
 * Starts the back end's own command and reads its address and keys from what it prints. In the check `production`, a firm's
 * server answers for functions and pages, and the back end stands in for the hosted project.
 */
function launch(folder: string, { schema, app, environment, schedule }: SingleOptions, port: number) {
  const isProduction = process.env.TESTED_BACK_END === 'production';
  const main = path.join(ROOT, isProduction ? 'backend/production/testing/main.ts' : 'backend/local/main.ts');
  const settings = ['--temporary', '--port', String(port), '--data', folder];
  if (schema) settings.push('--schema', schema);
  if (app) settings.push('--app', app);
  if (!schedule) settings.push('--no-schedule');
  const child = spawn(process.execPath, [...NODE_ARGUMENTS, main, ...settings], {
    cwd: ROOT,
    env: { ...process.env, ...environment },
    stdio: 'pipe',
  });
  return new Promise<Address & { process: ChildProcess; printed: string }>((resolve, reject) => {
    let printed = '';
    child.stderr.on('data', (text) => (printed += text));
    child.stdout.on('data', (text) => {
      printed += text;
      const found = /Address: +(\S+)\nPublic key: +(\S+)\nService key: +(\S+)\n/.exec(printed);
      if (!found) return;
      resolve({ process: child, printed, url: found[1]!, publicKey: found[2]!, serviceKey: found[3]! });
    });
    child.once('exit', () => reject(new Error(`The back end did not start:\n${printed}`)));
  });
}
