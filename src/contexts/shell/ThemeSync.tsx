import { useEffect, useRef } from 'react';

import { afterStart } from '@/lib/state/afterStart';
import { messageOf } from '@/lib/text/errorText';
import { getOwnClient, hasDataToken } from '@/services/supabaseData';
import { useAppSettings, type ThemeMode } from '@/theme/AppSettings';

import { useAuth } from '../session/AuthProvider';

/** Reports the signed-in user's theme mode to the back end. */
export function ThemeSync() {
  const { themeMode } = useAppSettings();
  const userId = useAuth().user?.userId;
  const sentMode = useRef<ThemeMode | null>(null);

  useEffect(() => {
    if (!userId) return;
    return afterStart(() => {
      if (!hasDataToken() || themeMode === sentMode.current) return;
      sentMode.current = themeMode;
      void persist(themeMode).then((persisted) => {
        // The next change of person or mode tries again.
        if (!persisted) sentMode.current = null;
      });
    });
  }, [userId, themeMode]);

  return null;
}

async function persist(mode: ThemeMode): Promise<boolean> {
  try {
    const { error } = await getOwnClient().rpc('set_theme_mode', { p_mode: mode });
    if (error) console.warn('[ThemeSync] Failed to persist theme mode:', error.message);
    return !error;
  } catch (error) {
    console.warn('[ThemeSync] set_theme_mode threw:', messageOf(error));
    return false;
  }
}
