import { followLive, type Follower } from './live';
import { changed, hasBegunSince, queries, reloaded, wasRightUntilNow, type Read } from './reads';

const followed = new Map<string, { follower: Follower; users: number }>();
/** By read, as long as its live connection stands: when that last handed a change to `take`, or 0. */
const live = new Map<string, number>();
/** By topic: since when the live connection should have reported a change. */
const reportExpectedSince = new Map<string, number>();

/**
 * Call this before a change that only the live connection reports. If no report comes, the connection has broken unnoticed.
 */
export function expectNews(topic: string): void {
  reportExpectedSince.set(topic, performance.now());
}

/** Whether the live connection keeps the data right, as far as the phone can tell, so that no new load is needed. */
export function isKeptRight({ name }: Pick<Read<unknown>, 'name'>): boolean {
  const toldAt = live.get(name.join('-'));
  const expectedAt = reportExpectedSince.get(name[0]) ?? 0;
  return toldAt !== undefined && (toldAt >= expectedAt || hasBegunSince(name, expectedAt));
}

export type Followed = Pick<
  Read<unknown>,
  'name' | 'follows' | 'take' | 'pauseMs' | 'isKept' | 'isToldWhole' | 'isToldInPart'
>;

/** How long before a screen follows its data the first load may begin. A screen does both when it opens. */
const TOGETHER_MS = 100;

/** Keeps a read up to date until the returned function is called. All who show the same read share one channel. */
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
      // The next load waits until this one has ended. Frequent changes would otherwise start it over without end.
      reload(since) {
        if (!hasBegunSince(name, since)) changed(...name);
        return reloaded(...name);
      },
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
          // Data that was loaded ahead may have changed before a screen followed it.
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
