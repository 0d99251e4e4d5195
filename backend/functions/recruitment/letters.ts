import type { Sql } from '../../server/functionBackend';
import type { Mail } from '../../server/outside/outside';

export interface Meeting {
  email: string | null;
  first_name: string | null;
  /** The phone number as people write it. Null if it can't be called. */
  phone: string | null;
  zone: string;
  start: Date | string | null;
  end: Date | string | null;
  url: string | null;
}

/** What an applicant is told of an interview. */
export async function findMeeting(sql: Sql, interviewId: string): Promise<Meeting> {
  const { rows } = await sql.query<Meeting>(
    `select trim(c.email) as email, c.first_name, hiring.zone_of(c) as zone, s.start_time as start, s.end_time as end,
       texting.written(texting.e164(c.phone)) as phone, i.google_meet_url as url
     from interviews i join candidates c on c.id = i.candidate_id left join interview_slots s on s.id = i.slot_id
     where i.id = $1`,
    [interviewId],
  );
  return rows[0]!;
}

/** An interview's time in words: Tuesday, March 4, 9:00 – 9:30 AM, Eastern Standard Time. */
export function timeInWords({ start, end, zone }: Pick<Meeting, 'start' | 'end' | 'zone'>): string {
  const format = new Intl.DateTimeFormat('en-US', {
    timeZone: zone,
    weekday: 'long',
    month: 'long',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  });
  return `${format.formatRange(new Date(start!), new Date(end!))}, ${zoneName(start!, zone)}`;
}

/** "longGeneric" gives a name that holds in summer and winter, such as Eastern Time. */
export function zoneName(
  time: Date | string,
  timeZone: string,
  timeZoneName: 'long' | 'longGeneric' = 'long',
): string {
  const format = new Intl.DateTimeFormat('en-US', { timeZone, timeZoneName });
  return format.formatToParts(new Date(time)).find(({ type }) => type === 'timeZoneName')!.value;
}

export function bookedLetter(meeting: Meeting): Mail | null {
  const { phone, url } = meeting;
  const call = phone
    ? `We’ll call you at ${phone}.`
    : 'Please reply with the number at which we can call you.';
  return letterTo(
    meeting,
    'Your interview with Halvoric Event Medical',
    `your interview is on ${timeInWords(meeting)}. ${url ? '' : `${call} `}If you can’t make it, reply to this email.`,
    url ?? undefined,
  );
}

export function cancelledLetter(meeting: Meeting, reason = ''): Mail | null {
  return letterTo(
    meeting,
    'Your interview was cancelled',
    `your interview on ${timeInWords(meeting)} won’t take place. ${reason}`.trim(),
  );
}

/** Null if the applicant has left no address: the recruiter calls them instead. */
export function letterTo(
  { email, first_name }: Pick<Meeting, 'email' | 'first_name'>,
  subject: string,
  text: string,
  link?: string,
): Mail | null {
  return email ? { to: email, subject, text: `Hello ${first_name ?? 'there'}, ${text}`, link } : null;
}
