import { FunctionFailure } from '../../../../server/functions/call';
import type { WorkflowCall } from '../../service';

/**
 * Runs an update on one record of the caller's: `$1` is the record's id, `$2` the caller. Fails with the refusal if no such
 * record can be changed.
 */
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
