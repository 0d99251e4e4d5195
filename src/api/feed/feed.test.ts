/** @jest-environment ./src/testing/withBackend.ts */
import type { AccountId } from '@/lib/ids';
import { backend, signIn } from '@/testing/backend';

import {
  addComment,
  createFeedPost,
  deleteOwnPost,
  editOwnPost,
  fetchComments,
  fetchFeedPosts,
  fetchMyPosts,
  fetchPendingPostCount,
  fetchPendingPosts,
  likeFeedPost,
  moderatePost,
  photoOf,
  reportPost,
} from './posts';

/**
 * Takes feed posts through review, likes, comments, reports and deletion, and checks what each
 * person may see and do. `as` changes who is signed in for the functions of `posts`, so its place
 * among the calls matters. `backend.signedIn` gives a further client of its own, for requests to
 * tables and storage that go past those functions. A moderator has to read a post from the queue
 * before deciding, because `moderatePost` only accepts the status and revision that were read.
 */
const MAYA = 'maya@sentrova.test';
const MARCUS = 'marcus@sentrova.test';
const as = async (email: string) => (await signIn(email)) as AccountId;

/**
 * Leaves Maya signed in, so a caller that goes on as a moderator has to sign in first.
 */
async function post(caption: string, visibility: 'public' | 'connections' = 'public'): Promise<string> {
  const id = crypto.randomUUID();
  const authorId = await as(MAYA);
  const imageUrl = `/public/feed-images/${authorId}/${id}.jpg`;
  const wanted = { authorId, caption, visibility, imageUrl, eventId: 'deleted meanwhile' };
  // The event doesn't exist, so the insert fails with a foreign key error and `createFeedPost`
  // calls itself again without the event.
  await createFeedPost(wanted, id);
  // The first answer got lost, so the post is sent again.
  await createFeedPost(wanted, id);
  return id;
}

/**
 * Needs a moderator to be signed in. A post that isn't in the queue gives undefined, despite the
 * type.
 */
const inReview = async (id: string) => (await fetchPendingPosts()).find((one) => one.id === id)!;

test('only what a moderator has read goes out, decided by one of them', async () => {
  const id = await post('Ready');
  const marcus = await as(MARCUS);
  const seen = await inReview(id);
  await as(MAYA);
  // The edit raises the revision, so the version Marcus holds in `seen` no longer matches any row.
  await editOwnPost(id, { caption: 'Ready, with names', eventId: 'deleted meanwhile' }, false);
  await as(MARCUS);
  await expect(moderatePost(marcus, seen, 'approve')).rejects.toThrow('This post has changed');
  expect((await fetchFeedPosts()).some((one) => one.id === id)).toBe(false);

  const again = await inReview(id);
  expect(again.caption).toBe('Ready, with names');
  await moderatePost(marcus, again, 'approve');
  const elena = await as('elena@sentrova.test');
  // Elena decides on the version that Marcus has just approved. His decision changed the status,
  // so her update finds no row.
  await expect(moderatePost(elena, again, 'reject')).rejects.toThrow('somebody else has already reviewed it');

  const hana = await as('hana@sentrova.test');
  const shown = (await fetchFeedPosts()).find((one) => one.id === id)!;
  await likeFeedPost(hana, shown);
  // The second upsert is ignored and returns no row, so the count stays at 1 and `likeFeedPost`
  // ends before it sends another notice.
  await likeFeedPost(hana, shown);
  await addComment(hana, shown, ' Well done ', crypto.randomUUID());
  expect((await fetchFeedPosts()).find((one) => one.id === id)).toMatchObject({
    likeCount: 1,
    isLikedByUser: true,
    commentCount: 1,
  });
  expect(await fetchComments(id)).toMatchObject([{ text: 'Well done', authorName: 'Hana Wells' }]);

  await reportPost(hana, id, 'removal_request', 'That is me');
  await expect(reportPost(hana, id)).rejects.toThrow('already reported');
  await as(MARCUS);
  // The report has brought the approved post back into the queue.
  const reported = await inReview(id);
  expect(reported.reports).toEqual([{ reason: 'removal_request', details: 'That is me' }]);
  // Other posts may be waiting too, so the count is compared with the one before the decision, not
  // with a fixed number.
  const waiting = await fetchPendingPostCount();
  await moderatePost(marcus, reported, 'reject', 'Somebody asked');
  expect(await fetchPendingPostCount()).toBe(waiting - 1);
  await as(MAYA);
  expect((await fetchMyPosts()).find((one) => one.id === id)).toMatchObject({
    status: 'rejected',
    rejectionReason: 'Somebody asked',
  });
});

test('a deleted post stays deleted, and posts for connections are seen by them alone', async () => {
  const id = await post('Oops', 'connections');
  const marcus = await as(MARCUS);
  const seen = await inReview(id);
  await moderatePost(marcus, seen, 'approve');
  await as('hana@sentrova.test');
  expect((await fetchFeedPosts()).some((one) => one.id === id)).toBe(false);
  // This client stays Hana's while `as` goes on to other people.
  const hanas = await backend.signedIn('hana@sentrova.test');
  const { bucket, path } = photoOf(seen);
  // Storage answers with null data instead of throwing. Someone who can't see the post gets no
  // link to its photo either.
  expect((await hanas.storage.from(bucket).createSignedUrl(path, 60)).data).toBeNull();

  await as(MAYA);
  await deleteOwnPost(id);
  const marcusPhone = await backend.signedIn(MARCUS);
  // Goes to the table directly, because `moderatePost` would stop at the outdated status and never
  // show the database's own refusal.
  const { error } = await marcusPhone.from('feed_posts').update({ status: 'approved' }).eq('id', id);
  expect(error?.message).toBe('This post was deleted by its author.');
  const { error: refused } = await hanas
    .from('feed_posts')
    .update({ status: 'approved' })
    .eq('status', 'pending');
  expect(refused).toBeNull();
  const vera = await backend.signedIn('vera@sentrova.test');
  expect((await vera.from('feed_posts').select()).data).toEqual([]);
  // The table and the function are two ways to the same posts, so both have to come back empty.
  expect((await vera.rpc('feed_page', { p_list: 'feed' })).data).toEqual([]);
});

test('no report is closed unread, and nobody borrows a photo or signs a decision for others', async () => {
  const id = await post('Lunch');
  const marcus = await as(MARCUS);
  await moderatePost(marcus, await inReview(id), 'approve');
  // The argument is evaluated first, so Hana is signed in before the report is sent.
  await reportPost(await as('hana@sentrova.test'), id);
  await as(MARCUS);
  const seen = await inReview(id);
  await reportPost(await as('grace@sentrova.test'), id, 'removal_request', 'A patient is behind me');
  await as(MARCUS);
  // `seen` holds only Hana's report. Grace's came later and raised the revision, so Marcus can't
  // close the post without having read it.
  await expect(moderatePost(marcus, seen, 'approve')).rejects.toThrow('This post has changed');
  expect((await inReview(id)).reports).toHaveLength(2);
  await moderatePost(marcus, await inReview(id), 'reject', 'A patient is in the picture.');

  const hanas = await backend.signedIn('hana@sentrova.test');
  const hana = (await hanas.auth.getUser()).data.user!.id;
  // The author is Hana herself. What is wrong is the photo, which lies in Maya's folder.
  const borrowed = await hanas.from('feed_posts').insert({ author_id: hana, image_url: seen.imageUrl });
  expect(borrowed.error?.code).toBe('42501');

  const mayas = await backend.signedIn(MAYA);
  const forged = { reviewed_by: hana, rejection_reason: null };
  expect((await mayas.from('feed_posts').update(forged).eq('id', id)).error?.code).toBe('42501');
  // The answer to the first deletion got lost.
  for (let time = 0; time < 2; time++) {
    // Together with a deletion the forged fields don't cause an error, but they aren't stored: the
    // row below still has Marcus and his reason.
    await mayas
      .from('feed_posts')
      .update({ ...forged, status: 'deleted' })
      .eq('id', id)
      .throwOnError();
  }
  const kept = await mayas.from('feed_posts').select('status, reviewed_by, rejection_reason').eq('id', id);
  expect(kept.data).toEqual([
    { status: 'deleted', reviewed_by: marcus, rejection_reason: 'A patient is in the picture.' },
  ]);
});

test('a report and the decision about it count though the first answer to each got lost', async () => {
  const id = await post('Who is that?');
  // Kept before the spy takes its place. Otherwise the mock would call itself without end.
  const ask = globalThis.fetch;
  async function losingAnAnswer(send: () => Promise<void>) {
    let isLost = false;
    const asked = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
      const answer = await ask(input, init);
      // The request has already reached the backend here. Only the first POST or PATCH loses its
      // answer, so the next try and the reads by GET get through.
      if (isLost || !['POST', 'PATCH'].includes(init?.method ?? '')) return answer;
      isLost = true;
      throw new TypeError('Network request failed');
    });
    await send().finally(() => asked.mockRestore());
    // Without a lost answer the test would pass and prove nothing.
    expect(isLost).toBe(true);
  }
  const marcus = await as(MARCUS);
  const seen = await inReview(id);
  // The second try finds no row, since the first has raised the revision. `moderatePost` then
  // reads the post, sees "approved" with no reason, just as decided, and counts it as done.
  await losingAnAnswer(() => moderatePost(marcus, seen, 'approve'));
  const hana = await as('hana@sentrova.test');
  // The second try meets the first report as a duplicate and accepts it. The new call below is a
  // first try, so there the same duplicate is a refusal.
  await losingAnAnswer(() => reportPost(hana, id, 'removal_request', 'It is me'));
  await expect(reportPost(hana, id)).rejects.toThrow('already reported');
  await as(MARCUS);
  const reported = await inReview(id);
  await losingAnAnswer(() => moderatePost(marcus, reported, 'reject', 'Somebody asked'));
  await as(MAYA);
  // Setting the status to deleted twice ends in the same state, so this needs no check for an
  // earlier try.
  await losingAnAnswer(() => deleteOwnPost(id));
});
