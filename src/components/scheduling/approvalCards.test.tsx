/*
 * Checks the approval cards as a scheduler sees them, by rendering them and looking for texts,
 * roles and disabled states. The first half covers a single request and its warnings about hours
 * and rest; the second covers picking from a pool. Small builders fill in the fields that a test
 * doesn't care about. The pool tests play the caller's part: they rerender with a new set of
 * picks, because the components don't keep any.
 */
import { fireEvent, screen } from '@testing-library/react-native';

import type { ApprovalGroup, PoolBidder } from '@/api/scheduling/requests/pools';
import type { PendingShiftRequest } from '@/api/scheduling/requests/requests';
import type { RequesterStats } from '@/api/scheduling/requests/workload';
import { renderInApp } from '@/testing/render';

import { ApprovalCard } from './ApprovalCard';
import { ApprovalGroupCard } from './ApprovalGroupCard';
import { BidderPoolPanel } from './BidderPoolPanel';

/**
 * Starts from a week without work and with unknown rest, so a test names only the figures it is
 * about.
 */
const stats = (fields: Partial<RequesterStats>): RequesterStats => ({
  weeklyAssignedHours: 0,
  weeklyTotalHours: 0,
  weeklyShiftCount: 0,
  downtimeBeforeHours: null,
  downtimeAfterHours: null,
  ...fields,
});

/**
 * New York is five hours behind UTC on this date, so 13:00Z to 21:30Z is 08:00 to 16:30 EST, or 8h
 * 30m. The placeholder event name and the empty shift type lead to the heading "Shift Request".
 */
const REQUEST = {
  ...{ requestId: 'r', requestType: 'coverage', requesterName: 'Hana Wells', eventName: 'Unknown Event' },
  ...{
    startDate: '2025-03-04T13:00:00Z',
    endDate: '2025-03-04T21:30:00Z',
    eventTimeZone: 'America/New_York',
  },
  ...{ shiftType: '', originalProviderName: 'Maya Torres', createdAt: '2025-03-01T13:00:00Z' },
} as PendingShiftRequest;

const card = (requesterStats?: RequesterStats) => (
  <ApprovalCard approval={{ ...REQUEST, requesterStats }} onApprove={jest.fn()} onReject={jest.fn()} />
);

test('a request without an event or a role still says what it is, in the time of the event', async () => {
  await renderInApp(card());
  for (const text of ['Shift Request', 'TRADE', 'Covering for Maya Torres', '08:00', '8h 30m', '16:30 EST']) {
    expect(screen.getByText(text)).toBeTruthy();
  }
});

// The limits are tested on unrounded figures: 40.4 is shown as 40h yet warns, and 7.5 is shown as
// 8h yet counts as too little rest. Exactly 40 and exactly 8 are fine. When both limits are broken
// only the hours are mentioned, and a short rest after the shift gives no warning.
test.each([
  [{ weeklyTotalHours: 40 }, '40h', null],
  [{ weeklyTotalHours: 40.4 }, '40h', 'Over 40h this week'],
  [{ downtimeBeforeHours: 7.5 }, '8h', 'Less than 8h rest since last shift'],
  [{ downtimeBeforeHours: 8 }, '8h', null],
  [{ weeklyTotalHours: 45, downtimeBeforeHours: 3 }, '3h', 'Over 40h this week'],
  [{ downtimeAfterHours: 6 }, '6h', null],
])('%o shows %s and warns: %s', async (figures, shown, warning) => {
  await renderInApp(card(stats(figures)));
  expect(screen.getByText(shown)).toBeTruthy();
  // queryByText throws when several texts match, so this also proves that there is at most one
  // warning. Without a match the result becomes null, as in the table.
  expect(screen.queryByText(/^(Over|Less than)/)?.props.children ?? null).toBe(warning);
});

/**
 * The name doubles as the id, so the tests can pick people by name.
 */
const bidder = (userName: string, fields: Partial<PoolBidder> = {}) =>
  ({ userBubbleId: userName, userName, reaffirmRequiredAt: null, ...fields }) as PoolBidder;

/**
 * Two openings for four bidders: enough to fill the pool and still have somebody left over. The
 * shift runs past midnight in New York, though not in UTC.
 */
const POOL = {
  ...{ eventName: 'Autumn Fair', openingsTotal: 3, assignedCount: 1, openingsRemaining: 2, shiftType: 'EMT' },
  ...{
    startDate: '2025-03-05T03:00:00Z',
    endDate: '2025-03-05T11:00:00Z',
    eventTimeZone: 'America/New_York',
  },
  interestedBidders: [
    bidder('Ana', { stats: stats({ weeklyAssignedHours: 22, weeklyTotalHours: 30, weeklyShiftCount: 2 }) }),
    bidder('Ben', { stats: stats({ weeklyAssignedHours: 12, weeklyTotalHours: 12, weeklyShiftCount: 1 }) }),
    bidder('Cleo'),
    bidder('Dan', { reaffirmRequiredAt: '2025-03-01T00:00:00Z' }),
  ],
  declinedUsers: [],
  assignedUsers: [],
} as unknown as ApprovalGroup;

/**
 * Both pool tests share these mocks, so a count of calls may include those made earlier.
 */
const ON = { onToggleSelect: jest.fn(), onAssignSelected: jest.fn(), isAssigning: false };
const isEnabled = (name: RegExp) =>
  !screen.getByRole('checkbox', { name }).props.accessibilityState?.disabled;

test('as many can be picked as there are openings, but nobody who has to confirm the new time', async () => {
  const group = (...picked: string[]) => (
    <ApprovalGroupCard group={POOL} selectedUserIds={new Set(picked)} {...ON} />
  );
  const { rerender } = await renderInApp(group('Ana'));
  expect(screen.getByText('Mar 4, 22:00 EST → Mar 5, 06:00 EST')).toBeTruthy();
  // Ana's 22 assigned hours differ from her total of 30, so the total is spelled out. Ben's
  // figures are equal and need no total. Cleo and Dan have no stats, hence the two dashes below.
  expect(screen.getByText('2 shifts · 30h total')).toBeTruthy();
  expect(screen.getByText('1 shift · this wk')).toBeTruthy();
  expect(screen.getAllByText('—h')).toHaveLength(2);
  // Dan is blocked although an opening is free, because he has a reaffirmRequiredAt.
  expect([/Ana/, /Ben/, /Cleo/, /Dan/].map(isEnabled)).toEqual([true, true, true, false]);

  await rerender(group('Ana', 'Ben'));
  expect(screen.getByText('2 of 2 selected')).toBeTruthy();
  // With both openings used up Cleo can't be added, while Ana and Ben stay enabled so that they
  // can be unpicked.
  expect([/Ana/, /Ben/, /Cleo/].map(isEnabled)).toEqual([true, true, false]);
  fireEvent.press(screen.getByRole('button', { name: 'Assign Selected (2)' }));
  expect(ON.onAssignSelected).toHaveBeenCalledTimes(1);

  // An opening went to somebody else meanwhile.
  await rerender(group('Ana', 'Ben', 'Cleo'));
  // Three picks no longer fit two openings. The hint has replaced the button under the same role
  // and label, so it is still found, but pressing it must leave the count of calls at one.
  fireEvent.press(screen.getByRole('button', { name: 'Assign Selected (3)' }));
  expect(ON.onAssignSelected).toHaveBeenCalledTimes(1);
});

test('a full pool takes nobody, and a single pick can change hands', async () => {
  const { rerender } = await renderInApp(
    <BidderPoolPanel group={{ ...POOL, openingsRemaining: 0 }} selectedUserIds={new Set()} {...ON} />,
  );
  expect(screen.getByText('Group filled')).toBeTruthy();
  expect(screen.getByText('All openings filled')).toBeTruthy();
  expect(isEnabled(/Ana/)).toBe(false);

  await rerender(
    <BidderPoolPanel group={POOL} selectionMode="single" selectedUserIds={new Set(['Ana'])} {...ON} />,
  );
  expect(screen.getByText('Ready to assign')).toBeTruthy();
  // Ben can be pressed although Ana holds the only pick. The panel merely reports his id; swapping
  // the two is up to the caller.
  fireEvent.press(screen.getByRole('checkbox', { name: /Ben/ }));
  expect(ON.onToggleSelect).toHaveBeenCalledWith('Ben');
});
