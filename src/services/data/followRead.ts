import { followLive, type Follower } from './live';
import { changed, wasRightUntilNow, type Read } from './reads';

const followed = new Map<string, { follower: Follower; users: number }>();
const live = new Set<string>();

/** The live connection stands, and has told every change since the last load. */
export const isKeptRight = ({ name, isToldWhole = false }: Read<unknown>) =>
  isToldWhole && live.has(name.join('-'));

/** One channel for all who show the same. */
export function followRead({
  name,
  follows,
  take,
}: Pick<Read<unknown>, 'name' | 'follows' | 'take'>): () => void {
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
    const follower = followLive({
      name: key,
      feeds: follows!,
      reload: () => changed(...name),
      onEvent: take && ((change) => take(change) || follower.reload()),
      onLive(isLive) {
        if (isLive) return void live.add(key);
        live.delete(key);
        wasRightUntilNow(name);
      },
    });
    return follower;
  }
}
