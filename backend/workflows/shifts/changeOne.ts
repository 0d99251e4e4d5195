import { FunctionFailure } from '../../server/functions/call';
import type { WorkflowCall } from '../../server/legacy/service';

/** Changes one record of the caller's own, named by the first value; the second is the caller. Says so when there is none to change. */
export async function changeOne(
  { caller, asService }: WorkflowCall,
  update: string,
  [id, ...values]: [string, ...unknown[]],
  refusal: string,
) {
  const { affectedRows } = await asService((sql) => sql.query(update, [id, caller, ...values]));
  if (!affectedRows) throw new FunctionFailure(409, refusal);
  return { response: {} };
}
