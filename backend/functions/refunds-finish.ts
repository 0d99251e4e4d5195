import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import { settleAll } from './manage-order';

export const everyMinute = true;

/** Finishes refunds that were interrupted. */
export default async function finishRefunds(call: FunctionCall) {
  if (call.caller.role !== 'service_role')
    throw new FunctionFailure(403, 'Only the service itself does this');
  await settleAll(call);
  return {};
}
