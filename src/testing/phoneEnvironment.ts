import type { EnvironmentContext, JestEnvironmentConfig } from '@jest/environment';
import { TestEnvironment } from 'jest-environment-node';
import { WebSocket } from 'ws';

/** Runs a test file with the modules for a phone. The app finds its back end by its settings, as in a build. */
export class PhoneEnvironment extends TestEnvironment {
  #fetch = this.global.fetch;
  #timers = new Set<NodeJS.Timeout>();

  constructor(config: JestEnvironmentConfig, context: EnvironmentContext) {
    super(config, context);
    this.customExportConditions = ['require', 'react-native'];
    this.global.setTimeout = this.#followed(this.global.setTimeout);
    this.global.setInterval = this.#followed(this.global.setInterval);
  }

  #followed<Start extends object>(start: Start): Start {
    return new Proxy(start, {
      apply: (target, self, given) => {
        const timer = Reflect.apply(
          target as typeof setTimeout,
          self,
          given as Parameters<typeof setTimeout>,
        );
        this.#timers.add(timer);
        return timer;
      },
    });
  }

  /** Stops the app's timers. They would otherwise run, and fail, in the middle of the next file's tests. */
  async teardown(): Promise<void> {
    this.#timers.forEach(clearTimeout);
    await super.teardown();
  }

  protected connectTo(address: string): void {
    Object.assign(this.global.process.env, {
      EXPO_PUBLIC_SUPABASE_URL: address,
      EXPO_PUBLIC_BUBBLE_API_BASE_URL: `${address}/api/1.1/obj`,
      EXPO_PUBLIC_BUBBLE_WF_BASE_URL: `${address}/api/1.1/wf`,
    });
    // The phone's own fetch is native code, and Node 20 has no web sockets.
    this.global.fetch = this.#fetch;
    this.global.WebSocket = WebSocket as unknown as typeof globalThis.WebSocket;
  }
}
