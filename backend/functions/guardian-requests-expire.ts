import type { FunctionCall } from '../server/functions/call';

export const everyMinute = true;

/** Marks the guardians' links that ran out, so that whoever waits for an answer is told. */
export default async function expireGuardianRequests({ asService }: FunctionCall) {
  await asService((sql) => sql.query('select expire_guardian_requests()'));
  return {};
}
