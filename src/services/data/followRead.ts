import { followLive, type Follower } from './live';
import { changed, hasBegunSince, queries, wasRightUntilNow, type Read } from './reads';

const followed = new Map<string, { follower: Follower; users: number }>();
/** The live connections that stand, and when they last told of something. */
const live = new Map<string, number>();
/** Since when there must be news, by topic. */
const expected = new Map<string, number>();

/** Before a change of which only the live connection will tell: if that stays silent, it has broken without a sign. */
export function expectNews(topic: string): void {
  expected.set(topic, performance.now());
}

/** The live connection stands, and has told every change since the last load. */
export function isKeptRight({ name }: Pick<Read<unknown>, 'name'>): boolean {
  const toldAt = live.get(name.join('-'));
  const expectedAt = expected.get(name[0]) ?? 0;
  return toldAt !== undefined && (toldAt >= expectedAt || hasBegunSince(name, expectedAt));
}

export type Followed = Pick<
  Read<unknown>,
  'name' | 'follows' | 'take' | 'pauseMs' | 'isKept' | 'isToldWhole' | 'isToldInPart'
>;

/** Who opens a screen loads and follows at once. */
const TOGETHER_MS = 100;

/** One channel for all who show the same. */
export function followRead({ name, follows, take, pauseMs, isToldInPart }: Followed): () => void {
  if (!follows?.length) return () => {};
  const key = name.join('-');
  const shared = followed.get(key) ?? { follower: begin(), users: 0 };
  followed.set(key, shared);
  shared.users++;
  return () => {
    if (--shared.users > 0) return;
    followed.delete(key);
    live.delete(key);
    shared.follower.stop();
  };

  function begin(): Follower {
    const startedAt = performance.now();
    const follower = followLive({
      name: key,
      feeds: follows!,
      reload: (since) => hasBegunSince(name, since) || changed(...name),
      pauseMs,
      isLoaded: () => !isToldInPart && queries.getQueryState(name)?.status === 'success',
      onEvent:
        take &&
        ((change) => {
          live.set(key, performance.now());
          if (!take(change)) follower.reload();
        }),
      onLive(isLive) {
        if (isLive) {
          live.set(key, 0);
          // What was loaded ahead may have changed before anybody followed it.
          if (!hasBegunSince(name, startedAt - TOGETHER_MS)) follower.reload();
          return;
        }
        live.delete(key);
        wasRightUntilNow(name);
      },
    });
    return follower;
  }
}
