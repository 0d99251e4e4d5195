import { textIn } from '../../../server/functions/call';
import type { WorkflowCall } from '../service';
import { changeOne } from './shifts/changeOne';

export default function shiftWithdrawTrade(call: WorkflowCall) {
  return changeOne(
    call,
    `update shifts set trade_requested = false, trade_notes = null, modified_date = now()
     where bubble_id = $1 and provider = $2`,
    [textIn(call.body, 'shift_id')],
    'This shift is no longer yours.',
  );
}
