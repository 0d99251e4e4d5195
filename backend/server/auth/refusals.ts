import { Refusal } from '../backend';

/** A refusal as the sign-in service words it: clients decide by the code. */
export function refuse(
  status: number,
  code: string,
  message: string,
  more: Record<string, unknown> = {},
): Refusal {
  return new Refusal(status, { code: status, error_code: code, msg: message, ...more });
}
