import { textIn, type FunctionCall } from '../server/functions/call';
import { answerReviewer } from './timesheets/review';

/** A reviewer agrees with somebody's hours. */
export default function timesheetApprove(call: FunctionCall) {
  return answerReviewer(call, async (sql) => {
    await sql.query('select hours.approve($1)', [textIn(call.body, 'timesheet_id')]);
    return {};
  });
}
