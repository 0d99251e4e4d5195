import { textIn } from '../../../server/functions/call';
import type { WorkflowCall } from '../service';
import { changeOne } from './shifts/changeOne';

export default function shiftRequestCancel(call: WorkflowCall) {
  return changeOne(
    call,
    `update shift_trade_requests set status = 'cancelled', modified_date = now()
     where $1 in (id::text, bubble_id) and requesting_provider = $2 and status = 'pending'`,
    [textIn(call.body, 'request_id')],
    'This request has already been decided.',
  );
}
