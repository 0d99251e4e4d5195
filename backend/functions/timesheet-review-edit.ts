import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { isRecord } from '../server/json';
import { notify } from '../server/notify';
import { answerReviewer } from './timesheets/review';

/** A reviewer corrects the times or the notes of a timesheet, and its provider is notified. */
export default async function timesheetReviewEdit(call: FunctionCall) {
  const { body, backend } = call;
  let owner: string | null = null;
  let news: string | null = null;
  const answer = await answerReviewer(call, async (sql) => {
    const timesheetId = textIn(body, 'timesheet_id');
    if (!isRecord(body.field_changes)) throw new FunctionFailure(400, 'field_changes is required');
    const { rows } = await sql.query<{ changed: string[]; news: string | null }>(
      'select * from hours.correct($1, $2, $3)',
      [timesheetId, JSON.stringify(body.field_changes), typeof body.reason === 'string' ? body.reason : null],
    );
    const { changed } = rows[0]!;
    news = rows[0]!.news;
    if (changed.length > 0) {
      const found = await sql.query<{ contractor: string | null }>(
        'select contractor from timesheets where id = $1',
        [timesheetId],
      );
      owner = found.rows[0]!.contractor;
    }
    return { changed, noop: changed.length === 0 };
  });
  if (owner) {
    await notify(backend, {
      to: [owner],
      category: 'shift',
      title: 'Timesheet Updated',
      body: news ?? 'A reviewer has corrected your timesheet. Its history shows what changed.',
      data: { subtype: 'timesheet_updated', entryId: body.timesheet_id },
    });
  }
  return answer;
}
