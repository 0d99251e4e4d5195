import type { FunctionCall } from '../server/functions/call';
import { writeText } from '../server/outside/letters';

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
export default async function hourlyCounts({ asService }: FunctionCall) {
  return asService(async (sql) => {
    const { rows } = await sql.query<HourlyCount>('select * from reports.take_hourly_counts()');
    for (const count of rows) {
      for (const to of count.phones) await writeText(sql, { to, text: inWords(count) });
    }
    return { texted: rows.reduce((sum, { phones }) => sum + phones.length, 0) };
  });
}

function inWords({ event_name, told_at, patients, in_care, taken_to_hospital }: HourlyCount): string {
  return (
    `${event_name?.trim() || 'Event'}, ${told_at}: ${patients === 1 ? '1 patient' : `${patients} patients`}, ` +
    `${in_care} in care, ${taken_to_hospital} taken to a hospital`
  );
}
