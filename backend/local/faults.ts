import { setTimeout as wait } from 'node:timers/promises';

import { json, Refusal } from '../server/requests';

const KINDS = ['slow', 'silent', 'refuse', 'fail', 'cut'] as const;

/** A fault to try the app with a bad connection. */
export interface Fault {
  /**
   * `slow` answers late, `silent` never answers, `refuse` and `fail` answer with an error of the client's or the
   * server's kind. The opening of a realtime socket counts as a request. `cut` breaks off all open sockets at once.
   */
  kind: (typeof KINDS)[number];
  /** Only requests whose path contains this text; every request when it is missing. */
  path?: string;
  /** Only requests with this method. */
  method?: string;
  /** How many requests it befalls, 1 unless told otherwise; `null` for all until it is lifted. */
  times?: number | null;
  /** How long the answer is held back. */
  delayMs?: number;
  status?: number;
  body?: Record<string, unknown>;
}

export class Faults {
  #waiting: Fault[] = [];
  #cut: () => void = () => {};

  add(fault: Fault): void {
    if (!KINDS.includes(fault.kind)) throw new Refusal(400, { message: `There is no fault ${fault.kind}` });
    if (fault.status !== undefined && !(fault.status >= 400 && fault.status <= 599)) {
      throw new Refusal(400, { message: 'The status must be an error' });
    }
    if (fault.kind === 'cut') this.#cut();
    else this.#waiting.push({ times: 1, ...fault });
  }

  clear(): void {
    this.#waiting = [];
  }

  /** Sets what breaks off all open sockets. */
  onCut(cut: () => void): void {
    this.#cut = cut;
  }

  /** The answer that a fault gives in the service's place, or null when the service may answer. */
  async next(pathname: string, method = 'GET'): Promise<Response | null> {
    if (pathname.startsWith('/local/')) return null;
    const fault = this.#waiting.find(
      (waiting) =>
        (!waiting.path || pathname.includes(waiting.path)) &&
        (!waiting.method || waiting.method.toUpperCase() === method),
    );
    if (!fault) return null;
    if (typeof fault.times === 'number' && --fault.times <= 0) {
      this.#waiting.splice(this.#waiting.indexOf(fault), 1);
    }
    await wait(fault.delayMs ?? (fault.kind === 'slow' ? 3000 : 0));
    switch (fault.kind) {
      case 'slow':
        return null;
      case 'silent':
        // This promise never ends. Only the connection holds it, so both are freed when the client hangs up.
        return new Promise(() => {});
      case 'refuse':
        return json(fault.body ?? { message: 'Refused on request' }, fault.status ?? 403);
      case 'fail':
        return json(fault.body ?? { message: 'Failed on request' }, fault.status ?? 503);
      case 'cut':
        return null;
    }
  }
}
