import { useEffect, useEffectEvent, useState } from 'react';

import { followLive, type LiveChange, type LiveOptions } from '@/services/data/live';

/**
 * Follows changes of tables for as long as the component shows, and starts over when the name changes. Returns whether the
 * live connection stands.
 */
export function useLive(options: Omit<LiveOptions, 'onLive'> | null): boolean {
  const [isLive, setLive] = useState(false);
  const reload = useEffectEvent((since: number) => options?.reload?.(since));
  const onEvent = useEffectEvent((change: LiveChange) => options?.onEvent?.(change));
  const start = useEffectEvent(() => {
    const { name, feeds, pollMs, onEvent: wanted } = options!;
    const tell = wanted && ((change: LiveChange) => onEvent(change));
    return followLive({
      name,
      feeds,
      pollMs,
      reload: (since) => reload(since),
      onEvent: tell,
      onLive: setLive,
    });
  });

  const name = options?.name;
  useEffect(() => {
    if (name === undefined) return;
    const follower = start();
    return () => {
      follower.stop();
      setLive(false);
    };
  }, [name]);
  return isLive;
}
