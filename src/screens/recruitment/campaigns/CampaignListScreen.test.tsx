/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere } from '@/testing/press';

test('of two campaigns that are closed right after each other, neither takes applications any more', async () => {
  const campaigns = () => backend.serviceClient().from('campaigns');
  const titles = ['Day medics', 'Night medics'];
  await campaigns()
    .insert(titles.map((title) => ({ title, status: 'Accepting' })))
    .throwOnError();
  await openScreen('elena@sentrova.test', 'RecruitmentCampaigns');
  await backend.fault({ kind: 'slow', path: '/campaigns', method: 'PATCH', delayMs: 1_000 });
  for (const title of titles) {
    await pressOnceThere(`Close ${title}`);
    // The question lies over the list, whose buttons are called so, too.
    fireEvent.press(screen.getAllByRole('button', { name: 'Close' }).at(-1)!);
  }
  await waitFor(async () => {
    const { data } = await campaigns().select('status').in('title', titles).throwOnError();
    expect(data).toEqual([{ status: 'Closed' }, { status: 'Closed' }]);
  });
});
