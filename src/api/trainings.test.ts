/** @jest-environment ./src/testing/withBackend.ts */
import { dateKeyInTz } from '@/lib/time/time24';
import { backend } from '@/testing/backend';
import { MAYA } from '@/testing/people';

import { addDayKey } from './events/days';
import { isExpired, validateTrainingPayload, type Training } from './trainings';

const service = backend.serviceClient();

/** A time zone in which it is this hour now. */
function zoneAt(hour: number): string {
  // Adding 36 keeps the remainder positive, and the result lies between -12 and 11. For hour 12 at
  // 20:00 UTC: 28 % 24 - 12 = -8.
  const ahead = ((hour - new Date().getUTCHours() + 36) % 24) - 12;
  // The signs in these zone names are reversed: `Etc/GMT+8` is eight hours behind UTC.
  return `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`;
}

const moveNewYorkTo = (zone: string) =>
  service
    .from('us_states')
    .update({ timezones: [zone] })
    .eq('abbreviation', 'NY')
    .throwOnError();

test('a card’s end is told of a month before and on its last day, unless there is a newer one', async () => {
  const maya = await backend.signedIn('maya@sentrova.test');
  // Marks older news as read first, so that only new ones are returned. The function runs twice in
  // a row, so a reminder sent twice would show up twice.
  const told = async () => {
    await maya.from('app_notifications').update({ read: true }).eq('read', false).throwOnError();
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('training-reminders');
    const { data } = await maya.from('app_notifications').select('title, body').eq('read', false);
    return data!.map(({ title, body }) => `${title}: ${body.split('.')[0]}`).sort();
  };
  const noon = zoneAt(12);
  // Days left are counted from the date in the zone that New York is moved to, not from the
  // device's date.
  const today = dateKeyInTz(new Date(), noon);
  // Null means a card without an end. A later or endless card of the same type and state silences
  // the older one, as for `Basic EMT` and `Registered Nurse`. One from another state doesn't, as
  // for `Physician`, nor does another card of type `Other`. The two equal `PALS` cards give a
  // single reminder.
  const cards: [type: string, daysLeft: number | null, state?: string][] = [
    ['ACLS', 30],
    ['PALS', 0],
    ['PALS', 0],
    ['PHTLS', 29],
    ['ITLS', -1],
    ['CPR/BLS', null],
    ['Basic EMT', 0],
    ['Basic EMT', 700],
    ['Registered Nurse', 30],
    ['Registered Nurse', null],
    ['Physician', 0],
    ['Physician', 700, 'New Jersey'],
    ['Other', 30],
    ['Other', 700],
  ];
  await service.from('trainings').delete().eq('contractor', MAYA).throwOnError();
  await service
    .from('trainings')
    .insert(
      cards.map(([type, daysLeft, state = 'New York']) => ({
        contractor: MAYA,
        type,
        state,
        expiration_date: daysLeft === null ? null : addDayKey(today, daysLeft),
      })),
    )
    .throwOnError();

  // At six in the morning there nobody is told yet; at noon the same cards are due.
  await moveNewYorkTo(zoneAt(6));
  expect(await told()).toEqual([]);
  await moveNewYorkTo(noon);
  expect(await told()).toEqual([
    'Certification expires in 30 days: ACLS, New York',
    'Certification expires in 30 days: Other, New York',
    'Certification expires today: PALS, New York',
    'Certification expires today: Physician, New York',
  ]);
  // What has been told once isn't repeated on the same day.
  expect(await told()).toEqual([]);

  // A month later.
  const last = { expiration_date: today, told_on: addDayKey(today, -30) };
  // Moves the card's dates instead of the clock: its first reminder is now 30 days old and its
  // last day is today.
  await service.from('trainings').update(last).eq('type', 'ACLS').eq('contractor', MAYA).throwOnError();
  expect(await told()).toEqual(['Certification expires today: ACLS, New York']);
});

test('a card is expired from the day after its last one', () => {
  // Half an hour before midnight on the last day, the card must still be valid. A card without a
  // date doesn't expire.
  jest.useFakeTimers({ now: new Date(2026, 5, 30, 23, 30) });
  const days = ['2026-06-29', '2026-06-30', ''];
  expect(days.map((expirationDate) => isExpired({ expirationDate } as Training))).toEqual([
    true,
    false,
    false,
  ]);
  jest.useRealTimers();
});

test('a month and a year, as they stand on a card, are no date', () => {
  const card = { trainingType: 'ACLS', issuingState: 'New York', expirationDate: '12/31/2027' };
  const submit = (issueDate: string) => () => validateTrainingPayload({ ...card, issueDate });
  // V8 reads `12/25` as a day in 2001, so it isn't enough that a text can be parsed.
  for (const text of ['12/25', '12/2025', 'Dec 25']) {
    expect(submit(text)).toThrow('Valid issue date is required');
  }
  // With day, month and year all given, each of these forms passes, even with a two-digit year.
  for (const text of ['12/25/25', '2025-12-25', 'Dec 25, 2025']) expect(submit(text)).not.toThrow();
});
