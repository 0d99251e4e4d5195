import type { FunctionCall } from '../server/functions/call';
import { settleAll } from './manage-order';
import { takePayments } from './uniforms/takePayments';

export const everyMinute = true;

/** Finishes refunds that were interrupted, and makes the orders of buyers who never came back from the payment page. */
export default async function finishRefunds(call: FunctionCall) {
  await settleAll(call);
  await takePayments(call);
  return {};
}
