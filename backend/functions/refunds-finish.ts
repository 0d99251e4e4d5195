import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import { settleAll } from './manage-order';
import { takePayments } from './uniforms/takePayments';

export const everyMinute = true;

/** Finishes refunds that were interrupted, and makes the orders of buyers who never came back from the payment page. */
export default async function finishRefunds(call: FunctionCall) {
  if (call.caller.role !== 'service_role')
    throw new FunctionFailure(403, 'Only the service itself does this');
  await settleAll(call);
  await takePayments(call);
  return {};
}
