import { ONLY_LOOKING_SENTENCE } from '@/lib/text/errorText';

import { attempt } from './attempt';

it('tells who only looks on why nothing was sent, also where a screen has one sentence for all failures', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  const tell = jest.fn();
  const outcome = { failureTitle: 'Error', explain: () => ({ message: 'Please try again.' }), tell };
  await attempt(() => Promise.reject(new Error(ONLY_LOOKING_SENTENCE)), outcome);
  await attempt(() => Promise.reject(new Error('HTTP 500')), outcome);
  expect(tell.mock.calls).toEqual([
    ['Error', ONLY_LOOKING_SENTENCE],
    ['Error', 'Please try again.'],
  ]);
});
