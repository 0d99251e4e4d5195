import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';
import { useEffect, useId } from 'react';

import { watchAppReturn } from '@/services/appReturn';

/** Keeps the screen on. A browser forgets that whenever its page is hidden, so it is asked again on each return. */
export function StaysAwake() {
  const tag = useId();
  useEffect(() => {
    const ask = () => void activateKeepAwakeAsync(tag).catch(() => {});
    ask();
    const leave = watchAppReturn(ask);
    return () => {
      leave();
      deactivateKeepAwake(tag).catch(() => {});
    };
  }, [tag]);
  return null;
}
