import { dedupeShiftsToEvents } from './missedCharts';

test('shifts of one event are one entry, from the first to the last of them', () => {
  const shift = (eventId: string | undefined, day: string) => ({
    eventId,
    eventName: `${eventId} ${day}`,
    startDate: `2026-06-${day}T10:00:00.000Z`,
    endDate: `2026-06-${day}T18:00:00.000Z`,
    timeZone: 'America/Chicago',
  });
  const shifts = [shift('fair', '05'), shift(undefined, '09'), shift('gala', '07'), shift('fair', '03')];
  expect(dedupeShiftsToEvents(shifts, false)).toEqual([
    { ...shift('gala', '07'), isActive: false },
    { ...shift('fair', '05'), startDate: shift('fair', '03').startDate, isActive: false },
  ]);
});
