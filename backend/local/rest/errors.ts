import type { DatabaseFault } from '../../server/databaseFault';
import { Refusal } from '../../server/requests';
import type { Identity } from '../../server/tokens';

interface Explanation {
  details?: unknown;
  hint?: string | null;
  headers?: Record<string, string>;
}

export function refusal(
  status: number,
  code: string,
  message: string,
  explanation: Explanation = {},
): Refusal {
  const { details = null, hint = null, headers } = explanation;
  return new Refusal(status, { code, details, hint, message }, headers);
}

/** The request names something that the catalogue doesn't know. It may have been added since the catalogue was read. */
export class UnknownName extends Refusal {
  constructor(
    status: number,
    code: string,
    message: string,
    { details = null, hint = null }: Explanation = {},
  ) {
    super(status, { code, details, hint, message });
  }
}

export function databaseRefusal(fault: DatabaseFault, identity: Identity): Refusal {
  const status = databaseStatus(fault, identity);
  return refusal(status, fault.code, fault.message, { details: fault.detail, hint: fault.hint });
}

/** The HTTP status for each kind of PostgreSQL error. The first match counts. */
const STATUSES: [code: RegExp, status: number][] = [
  [/^2350[35]$/, 409],
  [/^25006$/, 405],
  [/^(0L|0P|28)/, 403],
  [/^53400$/, 500],
  [/^(08|53)/, 503],
  [/^(42883|42P01)$/, 404],
  [/^P0001$/, 400],
  [/^(09|25|2D|38|39|3B|40|42P17|54|55|57|58|F0|HV|P0|XX)/, 500],
];

function databaseStatus({ code }: DatabaseFault, identity: Identity): number {
  if (code === '42501') return identity.role === 'anon' ? 401 : 403;
  const raised = /^PT([2-5]\d\d)$/.exec(code);
  if (raised) return Number(raised[1]);
  return STATUSES.find(([pattern]) => pattern.test(code))?.[1] ?? 400;
}
