import { FunctionFailure, type FunctionCall } from '../server/functions/call';
import { settleAll } from './manage-order';

export const everyMinute = true;

/** Money that went back while the server stopped: its order says so a minute later. */
export default async function finishRefunds(call: FunctionCall) {
  if (call.caller.role !== 'service_role')
    throw new FunctionFailure(403, 'Only the service itself does this');
  await settleAll(call);
  return {};
}
