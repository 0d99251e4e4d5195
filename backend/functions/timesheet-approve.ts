import { textIn, type FunctionCall } from '../server/functions/call';
import { optionalInstant } from './shifts/shift';
import { answerReviewer } from './timesheets/review';

export default function timesheetApprove(call: FunctionCall) {
  return answerReviewer(call, async (sql) => {
    const { body } = call;
    await sql.query('select hours.approve($1, $2, $3)', [
      textIn(body, 'timesheet_id'),
      optionalInstant(body, 'seen_start'),
      optionalInstant(body, 'seen_end'),
    ]);
    return {};
  });
}
