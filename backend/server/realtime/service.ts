import type { Server } from 'node:http';

import type { Backend } from '../backend';
import type { Faults } from '../faults';

/** Puts the realtime socket on the server; the result closes it. */
export function attachRealtime(_server: Server, _backend: Backend, _faults: Faults): () => void {
  return () => {};
}
