import { FunctionFailure, signedInUser, textIn, type FunctionCall } from '../server/functions/call';
import { writeLetter } from '../server/outside/letters';
import { writeReport, type DueReport } from './events/reportPaper';

const DECISIONS: Partial<Record<string, string>> = { approve: 'approved', reject: 'rejected' };

/**
 * Takes the decision about a progress report that tells of a death. An approved report is mailed now, a rejected one never.
 */
export default async function approveReportConfirmation(call: FunctionCall) {
  const { body, asCaller, asService } = call;
  const decider = signedInUser(call);
  await asCaller((sql) => sql.query('select caller.must(caller.runs_events())'));
  const requestId = textIn(body, 'request_id');
  const decision = DECISIONS[textIn(body, 'action')];
  if (!decision) throw new FunctionFailure(400, 'action must be approve or reject');
  const deceased = countIn(body.override_deceased_count);
  const seen = countIn(body.auto_deceased_count);

  const isApproved = decision === 'approved';
  const { rows } = await asService((sql) =>
    sql.query<DueReport>('select * from reports.confirmed_report($1, $2)', [requestId, deceased]),
  );
  const report = rows[0];
  if (isApproved && report?.recipients.length === 0) {
    throw new FunctionFailure(400, "Nobody gets this event's reports. Add recipients in its settings first.");
  }
  const mail = report && isApproved ? await writeReport(report) : null;
  await asService(async (sql) => {
    const { rows: answers } = await sql.query<{ is_first: boolean }>(
      'select reports.decide($1, $2, $3, $4, $5) as is_first',
      [requestId, decision, deceased, decider, seen],
    );
    if (!mail || !answers[0]!.is_first) return;
    for (const to of report!.recipients) await writeLetter(sql, { to, ...mail });
  });
  return { status: decision };
}

/** A number of deaths from the request, or null if it names none. */
function countIn(value: unknown): number | null {
  if (value === undefined || value === null) return null;
  if (Number.isInteger(value) && (value as number) >= 0) return value as number;
  throw new FunctionFailure(400, 'Deceased count must be 0 or a positive number.');
}
