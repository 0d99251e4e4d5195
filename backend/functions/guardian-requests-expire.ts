import { FunctionFailure, type FunctionCall } from '../server/functions/call';

export const everyMinute = true;

/** Marks the guardians' links that ran out, so that whoever waits for an answer is told. */
export default async function expireGuardianRequests({ caller, asService }: FunctionCall) {
  if (caller.role !== 'service_role') throw new FunctionFailure(403, 'Only the service itself does this');
  await asService((sql) => sql.query('select expire_guardian_requests()'));
  return {};
}
