/*
 * Keeps in AsyncStorage, separately for each user, whether the welcome was dismissed. A dismissal
 * shows at once and is stored afterwards, so a failed write only brings the welcome back later.
 */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { useEffect, useState } from 'react';

import { useAuth } from '@/contexts/session/AuthProvider';
import { messageOf } from '@/lib/text/errorText';

/** Whether somebody still wants to be shown around on this phone. Undefined until that is known. */
export function useWelcome(): { isWanted: boolean | undefined; dismiss: () => void } {
  const userId = useAuth().user?.userId;
  const key = userId && `@dashboard_welcome_dismissed:${userId}`;
  const [answer, setAnswer] = useState<{ key: string; isWanted: boolean }>();

  useEffect(() => {
    if (!key) return;
    let isCurrent = true;
    // A failed read counts as not dismissed.
    void AsyncStorage.getItem(key)
      .catch(() => null)
      .then((stored) => isCurrent && setAnswer({ key, isWanted: stored !== '1' }));
    return () => void (isCurrent = false);
  }, [key]);

  function dismiss() {
    if (!key) return;
    setAnswer({ key, isWanted: false });
    AsyncStorage.setItem(key, '1').catch((error) =>
      console.warn('[Dashboard] Persisting welcome dismissal', messageOf(error)),
    );
  }
  // After a change of user, the old answer is still in state for a moment. Comparing keys hides
  // it.
  return { isWanted: answer?.key === key ? answer?.isWanted : undefined, dismiss };
}
