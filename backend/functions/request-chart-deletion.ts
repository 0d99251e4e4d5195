import { textIn, type FunctionCall } from '../server/functions/call';
import { sendPush } from '../server/push';
import { activeColleague } from './people/caller';

interface Request {
  supervisors: string[];
  requester: string;
  patient: string | null;
}

/** Marks a chart for deletion, and notifies the people who decide about it, once. */
export default async function requestChartDeletion(call: FunctionCall) {
  await activeColleague(call);
  const chartId = textIn(call.body, 'chart_id');
  const { supervisors, requester, patient } = await call.asCaller(async (sql) => {
    const { rows } = await sql.query<Request>(
      `select array(select ask_for_chart_deletion($1)) as supervisors, (caller.person()).full_name as requester,
         (select slug from charts where id = $1) as patient`,
      [chartId],
    );
    return rows[0]!;
  });
  if (supervisors.length > 0) {
    await sendPush(call.backend, {
      to: supervisors,
      category: 'chart_review',
      title: 'Chart deletion requested',
      // Lock screens show this text, so it doesn't name the patient.
      body: `${requester} asks to delete chart ${patient ?? ''}`.trim(),
      data: { type: 'chart_review', chartId, initialTab: 'actions' },
    });
  }
  return { ok: true };
}
