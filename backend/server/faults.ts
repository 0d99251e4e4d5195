import { setTimeout as wait } from 'node:timers/promises';

import { json } from './backend';

/** What happens to the next requests, so that a bad signal can be tried out. */
export interface Fault {
  /**
   * `slow` answers late, `silent` never answers, `refuse` and `fail` answer with an error of the client's or the
   * server's kind.
   */
  kind: 'slow' | 'silent' | 'refuse' | 'fail';
  /** Only requests whose path contains this text; every request when it is missing. */
  path?: string;
  /** How many requests it befalls, 1 unless told otherwise; `null` for all until it is lifted. */
  times?: number | null;
  delayMs?: number;
  status?: number;
  body?: Record<string, unknown>;
}

export class Faults {
  #waiting: Fault[] = [];

  add(fault: Fault): void {
    this.#waiting.push({ times: 1, ...fault });
  }

  clear(): void {
    this.#waiting = [];
  }

  /** The answer that a fault gives in the service's place, or null when the service may answer. */
  async next(pathname: string): Promise<Response | null> {
    if (pathname.startsWith('/local/')) return null;
    const fault = this.#waiting.find(({ path }) => !path || pathname.includes(path));
    if (!fault) return null;
    if (typeof fault.times === 'number' && --fault.times <= 0) {
      this.#waiting.splice(this.#waiting.indexOf(fault), 1);
    }
    switch (fault.kind) {
      case 'slow':
        await wait(fault.delayMs ?? 3000);
        return null;
      case 'silent':
        return new Promise(() => {});
      case 'refuse':
        return json(fault.body ?? { message: 'Refused on request' }, fault.status ?? 403);
      case 'fail':
        return json(fault.body ?? { message: 'Failed on request' }, fault.status ?? 503);
    }
  }
}
