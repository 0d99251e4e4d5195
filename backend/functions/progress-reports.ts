import type { FunctionCall } from '../server/functions/call';
import { oneByOne } from '../server/functions/oneByOne';
import { writeLetter } from '../server/outside/letters';
import { writeReport, type DueReport } from './events/reportPaper';

export const everyMinute = true;

/** Mails the progress reports that are due and needn't be confirmed. */
export default async function progressReports({ asService }: FunctionCall) {
  const { rows: due } = await asService((sql) => sql.query<DueReport>('select * from reports.take_due()'));
  let sent = 0;
  await oneByOne(due, async (report) => {
    const mail = await writeReport(report);
    // A report is marked as sent only together with its mails. If another run was quicker, it isn't mailed again.
    sent += await asService(async (sql) => {
      const { rows } = await sql.query(
        `update event_progress_report_schedules set last_run_at = now()
         where id = $1 and last_run_at is null and next_run_at is not null returning id`,
        [report.schedule_id],
      );
      if (rows.length > 0) for (const to of report.recipients) await writeLetter(sql, { to, ...mail });
      return rows.length;
    });
  });
  return { sent };
}
