import { shareTestBackends, type TestBackend, type TestBackends } from '../../backend/testing';
import { PhoneEnvironment } from './phoneEnvironment';

let backends: TestBackends | undefined;
/** The back end for this worker's next test file. It starts while a file still runs, and ends with the worker. */
let next: Promise<TestBackend> | undefined;

function takeBackend(): Promise<TestBackend> {
  const { start } = (backends ??= shareTestBackends());
  const taken = next ?? start();
  next = taken.catch(() => {}).then(() => start());
  // A back end that fails to start is reported by the test file that takes it.
  next.catch(() => {});
  return taken;
}

/**
 * Gives a test file a back end of its own. The file asks for it with `@jest-environment` in its first line, and imports
 * `backend` from `./backend`.
 */
export default class WithBackend extends PhoneEnvironment {
  #backend?: TestBackend;

  override async setup(): Promise<void> {
    await super.setup();
    this.#backend = await takeBackend();
    this.global.testBackend = this.#backend;
    this.connectTo(this.#backend.url);
  }

  override async teardown(): Promise<void> {
    await this.#backend?.stop();
    await super.teardown();
  }
}
