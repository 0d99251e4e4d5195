import type { AdminShiftResponse } from '@/api/scheduling/requests/pools';

import { badgeFor, inOrder } from './responses';

test('who still waits for an answer comes first, then who was chosen', () => {
  const answer = (at: string, fields: Partial<AdminShiftResponse>) =>
    ({ respondedAt: `2026-03-04T${at}:00Z`, isAssigned: false, ...fields }) as AdminShiftResponse;
  const responses = inOrder([
    answer('10:00', { state: 'interested', adminOutcome: 'approved' }),
    answer('11:00', { state: 'interested' }),
    answer('09:00', { state: 'not_interested' }),
    answer('08:00', { state: 'interested' }),
    answer('07:00', { state: 'interested', adminOutcome: 'declined_by_scheduler' }),
  ]);
  expect(responses.map((response) => badgeFor(response).label)).toEqual([
    'Interested',
    'Interested',
    'Approved',
    'Declined',
    'Not available',
  ]);
  expect(responses[0]!.respondedAt).toContain('08:00');
});
