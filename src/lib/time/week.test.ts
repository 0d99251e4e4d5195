/** @jest-environment node */
import { getIsoWeekNumber, getMonthWeeks, getWeekEnd, getWeekStart } from './week';

test.each([
  ['a Sunday', new Date(2026, 0, 11, 15), new Date(2026, 0, 5)],
  ['a Monday', new Date(2026, 0, 5), new Date(2026, 0, 5)],
  ['the week in which the clocks change', new Date(2026, 2, 8, 23), new Date(2026, 2, 2)],
])('the week of %s runs from Monday to Sunday', (_, day, monday) => {
  expect(getWeekStart(day)).toEqual(monday);
  const sunday = new Date(monday.getFullYear(), monday.getMonth(), monday.getDate() + 6, 23, 59, 59, 999);
  expect(getWeekEnd(monday)).toEqual(sunday);
});

test.each([
  [new Date(2026, 0, 5), 2],
  [new Date(2027, 0, 1, 23), 53],
  [new Date(2025, 11, 29), 1],
  [new Date(2026, 9, 25), 43],
])('the week of %s has the number %i', (day, week) => {
  expect(getIsoWeekNumber(day)).toBe(week);
});

test.each([
  ['starts on a Monday and fills its weeks', 2027, 1, 4, 0, 0],
  ['starts on a Sunday', 2026, 2, 6, 6, 5],
  ['has a leap day', 2028, 1, 5, 1, 5],
])('the weeks of a month that %s', (_, year, month, weeks, emptyBefore, emptyAfter) => {
  const places = getMonthWeeks(year, month).flat();
  expect(places).toHaveLength(weeks * 7);
  const days = places.slice(emptyBefore, places.length - emptyAfter);
  expect(days).toEqual(Array.from(days, (_, index) => index + 1));
  expect(
    [...places.slice(0, emptyBefore), ...places.slice(places.length - emptyAfter)].every(
      (day) => day === null,
    ),
  ).toBe(true);
});
