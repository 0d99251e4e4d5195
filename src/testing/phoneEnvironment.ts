import type { EnvironmentContext, JestEnvironmentConfig } from '@jest/environment';
import { TestEnvironment } from 'jest-environment-node';
import { WebSocket } from 'ws';

/** Runs a file as on a phone, whose app finds its back end by its settings, as a build would. */
export class PhoneEnvironment extends TestEnvironment {
  #fetch = this.global.fetch;

  constructor(config: JestEnvironmentConfig, context: EnvironmentContext) {
    super(config, context);
    this.customExportConditions = ['require', 'react-native'];
  }

  protected connectTo(address: string): void {
    this.global.process.env.EXPO_PUBLIC_SUPABASE_URL = address;
    // The phone's own fetch is native code, and Node 20 has no web sockets.
    this.global.fetch = this.#fetch;
    this.global.WebSocket = WebSocket as unknown as typeof globalThis.WebSocket;
  }
}
