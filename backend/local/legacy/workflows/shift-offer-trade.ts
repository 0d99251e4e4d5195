import { textIn } from '../../../server/functions/call';
import type { WorkflowCall } from '../service';
import { changeOne } from './shifts/changeOne';

export default function shiftOfferTrade(call: WorkflowCall) {
  return changeOne(
    call,
    `update shifts set trade_requested = true, trade_notes = nullif($3, ''), trade_offered_at = now(), modified_date = now()
     where bubble_id = $1 and provider = $2`,
    [textIn(call.body, 'shift_id'), String(call.body.notes ?? '')],
    'This shift is no longer yours.',
  );
}
