import { isUnreachable, UNREACHABLE_CODE } from '@/lib/text/errorText';

/**
 * The codes of failures that pass: the server has trouble of its own, takes no writes for a while, or the session is being
 * renewed.
 */
const PASSING_CODE = /^(08|25|40|53|55|57|58|XX)...$|^PGRST[03]|^5\d\d$|^(401|408|429)$/;

/** The names of errors in the app itself, which can't handle what it should send. No connection can mend that. */
const OWN_FAULTS = ['TypeError', 'RangeError', 'ReferenceError', 'SyntaxError'];

/** Whether what was sent can't be taken as it is. A lost connection says nothing about that. */
export function isRefusal(error: unknown): boolean {
  const { code, name = '' } = (error ?? {}) as { code?: unknown; name?: string };
  if (typeof code === 'string' && code) return code !== UNREACHABLE_CODE && !PASSING_CODE.test(code);
  return OWN_FAULTS.includes(name) && !isUnreachable(error);
}

/** Whether another try is useless, because the file has gone from the phone or is too large. */
export function isHopeless(error: unknown): boolean {
  return ['410', '413'].includes(String((error as { code?: unknown } | null)?.code));
}
