import { readFileSync } from 'node:fs';
import path from 'node:path';

import { hashOf } from '../functions/recruitment-request-interview';
import { bookedLetter, findMeeting } from '../functions/recruitment/letters';
import { isDatabaseFault } from '../server/databaseFault';
import { writeLetter } from '../server/outside/letters';
import type { PageCall } from '../server/pages';

import { choiceOfTimes, noticeFor, type BookingLink } from './interview/parts';
import { pageResponse } from './kit/document';

const SCRIPT = readFileSync(path.join(__dirname, 'interview/browser.js'), 'utf8');

/** The page on which an applicant chooses a time for their interview. They were mailed its link. */
export default async function bookingPage(call: PageCall): Promise<Response> {
  const token = hashOf(typeof call.body.token === 'string' ? call.body.token : '');
  const link = await findLink(call, token);
  const { slot } = call.body;
  if (call.request.method !== 'POST') return pageOf(link);
  if (link?.state !== 'open') return pageOf(link, slot !== link?.interview?.slot);
  // Another applicant may have taken the time already.
  const isTaken = typeof slot !== 'string' || !(await book(call, link, slot));
  return pageOf(await findLink(call, token), isTaken);
}

async function findLink({ asService }: PageCall, token: string): Promise<BookingLink | null> {
  const { rows } = await asService((sql) =>
    sql.query<{ link: BookingLink }>('select link from hiring.link($1) link', [token]),
  );
  return rows[0]?.link ?? null;
}

async function book(call: PageCall, link: BookingLink, slot: string): Promise<boolean> {
  if (!link.slots.some(({ id }) => id === slot)) return false;
  try {
    await call.asService(async (sql) => {
      const { rows } = await sql.query<{ id: string | null }>('select hiring.book($1, $2, $3) as id', [
        link.candidate,
        slot,
        link.request,
      ]);
      const letter = rows[0]!.id ? bookedLetter(await findMeeting(sql, rows[0]!.id)) : null;
      if (letter) await writeLetter(sql, letter);
    });
    return true;
  } catch (error) {
    if (isDatabaseFault(error) && error.code === 'P0001') return false;
    throw error;
  }
}

function pageOf(link: BookingLink | null, isTaken = false): Response {
  const isOpen = link?.state === 'open' && link.slots.length > 0;
  return pageResponse({
    title: 'Your interview',
    content: isOpen ? choiceOfTimes(link, isTaken) : noticeFor(link, isTaken),
    script: SCRIPT,
  });
}
