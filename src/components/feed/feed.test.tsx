/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

/**
 * Prepares rows directly in the backend, without going through the screen.
 */
const service = backend.serviceClient();

/** Delays the request for a like. Returns the methods of the requests that were answered. */
function slowLike(): string[] {
  // Kept before the spy takes its place; calling `global.fetch` inside the mock would call the
  // mock again.
  const send = global.fetch;
  const answered: string[] = [];
  jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    if (!String(input).includes('/feed_likes')) return send(input, init);
    // Only the like waits, for half a second, so the second tap comes while the first request is
    // still open.
    if (init?.method === 'POST') await new Promise((resolve) => setTimeout(resolve, 500));
    const answer = await send(input, init);
    // Noted after the answer, so the list shows the order in which requests finished.
    answered.push(init?.method ?? 'GET');
    return answer;
  });
  return answered;
}

test('two quick taps leave no heart, and whoever joins a long talk sees their own words', async () => {
  const { data: post } = await service
    .from('feed_posts')
    .select('id, author_id')
    .like('caption', 'Morning set-up%')
    .single()
    .throwOnError();
  // Removes the post's likes from earlier runs, so that it starts without a heart.
  await service.from('feed_likes').delete().eq('post_id', post.id).throwOnError();
  // Twenty older comments, so that the new one has a long list before it.
  const talk = Array.from({ length: 20 }, () => ({
    post_id: post.id,
    author_id: post.author_id,
    text: 'Hm.',
  }));
  await service.from('feed_comments').insert(talk).throwOnError();

  const screen = await openScreen('hana@sentrova.test', 'DashboardTab');
  const answered = slowLike();
  fireEvent.press((await screen.findAllByRole('button', { name: 'Like' }))[0]!);
  fireEvent.press(screen.getAllByRole('button', { name: 'Unlike' })[0]!);
  // The unlike must follow the like. The other order would leave a heart stored.
  await waitFor(() => expect(answered).toEqual(['POST', 'DELETE']));

  fireEvent.press(screen.getAllByRole('button', { name: 'Comments' })[0]!);
  fireEvent.changeText(await screen.findByLabelText('Write a comment...'), 'And mine');
  fireEvent.press(screen.getByRole('button', { name: 'Send comment' }));
  await screen.findByText(/And mine/);
});
