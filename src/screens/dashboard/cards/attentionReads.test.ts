/** @jest-environment ./src/testing/withBackend.ts */
import { renderHook, waitFor } from '@testing-library/react-native';

import { guardianAnswers, pendingDeletions } from '@/api/home/attention';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';
import type { LegacyUserId } from '@/lib/ids';
import { isKeptRight } from '@/services/data/followRead';
import { forgetReads, type Read } from '@/services/data/reads';
import { clearDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

/**
 * The changes below are written through this client and not through the app's own functions, so
 * the lists can only follow by noticing what happened on the server.
 */
const service = backend.serviceClient();

// Reads are kept outside the rendered hooks, so they are dropped explicitly, and that is awaited
// before the data client goes.
afterEach(async () => {
  await forgetReads();
  clearDataClient();
});

test('what others have seen to goes by itself: a minor moved to another tent, a chart that was deleted', async () => {
  await signIn('sofia@sentrova.test');
  const { data: chart } = await service
    .from('charts')
    .select('id, event:reference_event')
    .eq('chart_status', 'in_progress')
    .limit(1)
    .single()
    .throwOnError();
  const changeChart = (changes: object) =>
    service.from('charts').update(changes).eq('id', chart.id).throwOnError();
  const changeCard = (changes: object) =>
    service.from('chart_cards').update(changes).eq('id', chart.id).throwOnError();
  await changeChart({ deletion_status: 'pending', deletion_requested_at: new Date() });
  const guardian = { status: 'completed', completed_at: new Date().toISOString() };
  // A minor with a completed guardian entry in tent-a is what puts exactly one item in the first
  // list.
  await changeCard({ minor: true, treatment_facility: 'tent-a', guardian });

  const reads: Read<unknown[]>[] = [
    guardianAnswers(chart.event, 'tent-a', 'nobody' as LegacyUserId),
    pendingDeletions(chart.event),
  ];
  const shown = reads.map((read) => renderHook(() => useLoadedOverScreens(read).data?.length).result);
  const counts = () => shown.map(({ current }) => current);
  // Counts mean little until both reads are being kept up to date. A change made earlier might
  // arrive by the first load and prove nothing.
  await waitFor(() => expect(reads.every(isKeptRight)).toBe(true), { timeout: 10_000 });
  // The event may hold other pending deletions, so only the guardian count is fixed. With 3
  // deletions at the start, the steps below expect [0, 3] and then [0, 2].
  await waitFor(() => expect(counts()).toEqual([1, expect.any(Number)]));
  const deletions = counts()[1]!;
  // On a slow connection both lists load once more. That must be over before the changes below.
  await new Promise((resolve) => setTimeout(resolve, 1000));

  await changeCard({ treatment_facility: 'tent-b' });
  await waitFor(() => expect(counts()).toEqual([0, deletions]), { timeout: 5000 });
  await changeChart({ is_deleted: true });
  await waitFor(() => expect(counts()).toEqual([0, deletions - 1]), { timeout: 5000 });
});
