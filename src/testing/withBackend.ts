import type { EnvironmentContext, JestEnvironmentConfig } from '@jest/environment';
import { TestEnvironment } from 'jest-environment-node';
import { WebSocket } from 'ws';

import { shareTestBackends, type TestBackend, type TestBackends } from '../../backend/testing';

let backends: TestBackends | undefined;
/** The back end for this worker's next test file. It starts while a file still runs, and ends with the worker. */
let next: Promise<TestBackend> | undefined;

function takeBackend(): Promise<TestBackend> {
  const { start } = (backends ??= shareTestBackends());
  const taken = next ?? start();
  next = taken.catch(() => {}).then(() => start());
  // One that doesn't start is told by the file that takes it.
  next.catch(() => {});
  return taken;
}

/**
 * Runs a test file as on a phone, with a back end of its own that the app finds by its settings, as a build would.
 * A test file asks for it in its first line and reads `backend` from `./backend`.
 */
export default class WithBackend extends TestEnvironment {
  #backend?: TestBackend;
  #fetch = this.global.fetch;

  constructor(config: JestEnvironmentConfig, context: EnvironmentContext) {
    super(config, context);
    this.customExportConditions = ['require', 'react-native'];
  }

  override async setup(): Promise<void> {
    await super.setup();
    this.#backend = await takeBackend();
    this.global.testBackend = this.#backend;
    this.global.process.env.EXPO_PUBLIC_SUPABASE_URL = this.#backend.url;
    // The phone's own fetch is native code, and Node 20 has no web sockets.
    this.global.fetch = this.#fetch;
    this.global.WebSocket = WebSocket as unknown as typeof globalThis.WebSocket;
  }

  override async teardown(): Promise<void> {
    await this.#backend?.stop();
    await super.teardown();
  }
}
