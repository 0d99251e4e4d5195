import { watchAppReturn } from '../appReturn';

const watches = new Set<number>();
let latest: GeolocationPosition | null = null;

// A hidden page isn't followed, and its user may have gone on since.
watchAppReturn(() => (latest = null));

/** Where a browser's page is known to be, since it is being followed. Null if it isn't, or was just shown again. */
export const followedPosition = (): GeolocationPosition | null => latest;

/** Follows the position of a browser's page, until the returned function is called. */
export function watchPage(tell: PositionCallback, options?: PositionOptions): () => void {
  const { geolocation } = navigator;
  const id = geolocation.watchPosition(
    (position) => {
      latest = position;
      tell(position);
    },
    null,
    options,
  );
  watches.add(id);
  return () => {
    geolocation.clearWatch(id);
    watches.delete(id);
    if (watches.size === 0) latest = null;
  };
}
