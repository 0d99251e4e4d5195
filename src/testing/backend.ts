import type { TestBackend } from '../../backend/testing';
import { openSession } from '../services/signIn/ownSession';

declare global {
  var testBackend: TestBackend | undefined;
}

if (!globalThis.testBackend) {
  throw new Error('Begin the test file with /** @jest-environment ./src/testing/withBackend.ts */');
}

/** The back end that the app talks to in this test file. */
export const backend = globalThis.testBackend;

/** Signs in on the app's phone, and returns the user's id. Everybody of the demo firm has the same password. */
export async function signIn(email: string, password = 'night-shift'): Promise<string> {
  const { data, error } = await openSession({ email, password });
  if (error) throw error;
  return data.user.id;
}
