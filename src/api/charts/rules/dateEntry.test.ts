import { maskTypedDate, readTypedDob } from './dateEntry';

beforeEach(() => jest.useFakeTimers({ now: new Date('2026-06-14T08:00:00') }));
afterEach(() => jest.useRealTimers());

test.each([
  ['0229', '02/29', undefined],
  ['02292004', '02/29/2004', '2004-02-29'],
  ['02292001', '02/29/2001', null],
  ['12/31/1920', '12/31/1920', '1920-12-31'],
  ['12311919', '12/31/1919', null],
  ['01012027', '01/01/2027', null],
])('%s reads %s', (typed, masked, date) => {
  expect(maskTypedDate(typed)).toBe(masked);
  expect(readTypedDob(masked)).toBe(date);
});
