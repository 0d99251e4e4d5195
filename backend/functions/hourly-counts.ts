import { FunctionFailure, type FunctionCall } from '../server/functions/call';

interface HourlyCount {
  event_name: string | null;
  told_at: string;
  phones: string[];
  patients: number;
  in_care: number;
  taken_to_hospital: number;
}

export const everyMinute = true;

/** Texts people how many patients an event has had so far, at the hours that the event's settings name. */
export default async function hourlyCounts({ caller, backend, asService }: FunctionCall) {
  if (caller.role !== 'service_role') throw new FunctionFailure(403, 'Only the service itself sends counts');
  const { rows } = await asService((sql) =>
    sql.query<HourlyCount>('select * from reports.take_hourly_counts()'),
  );
  for (const { event_name, told_at, phones, ...count } of rows) {
    const patients = count.patients === 1 ? '1 patient' : `${count.patients} patients`;
    const subject =
      `${event_name?.trim() || 'Event'}, ${told_at}: ${patients}, ${count.in_care} in care, ` +
      `${count.taken_to_hospital} taken to a hospital`;
    for (const to of phones) backend.mailbox.send({ to, subject });
  }
  return { texted: rows.reduce((sum, { phones }) => sum + phones.length, 0) };
}
