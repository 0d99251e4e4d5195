/*
 * Renders the summary of a finished shift with two different check-ins and checks when a day is
 * written beside the times.
 */
import { screen } from '@testing-library/react-native';

import { renderInApp } from '@/testing/render';

import { EventSummaryCard } from './EventSummaryCard';

test('a check-in and a check-out name their day only where the one of the shift would mislead', async () => {
  const times = { startDate: '2026-12-30T14:00:00Z', endDate: '2026-12-30T22:00:00Z' };
  const shift = { ...times, status: 'checked_out', timeZone: 'America/New_York' } as const;
  // New York is five hours behind UTC here. 23:09Z is 18:09 on the day before the shift, so the
  // arrival names its day, and so does the check-out at 18:30 on the next day. 13:55Z is 08:55 on
  // the shift's own day.
  for (const [clockInTime, ...shown] of [
    ['2026-12-29T23:09:00Z', 'Tue, Dec 29, 18:09', 'Checked out · Wed, Dec 30'],
    ['2026-12-30T13:55:00Z', '08:55', 'Checked out'],
  ] as const) {
    await renderInApp(
      <EventSummaryCard shift={{ ...shift, clockInTime, clockOutTime: '2026-12-30T23:30:00Z' }} />,
    );
    shown.forEach((text) => screen.getByText(text));
  }
});
