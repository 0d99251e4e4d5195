import { useEffect } from 'react';

import { afterStart } from '@/lib/state/afterStart';
import { followLive, type Follower } from '@/services/data/live';
import { getOwnClient } from '@/services/supabaseData';

import { useAuth } from './AuthProvider';

/**
 * Reads the user's rights whenever they change, so that somebody whose account is ended sees nothing more, even in an open
 * app.
 */
export function useAccessNews(): void {
  const { user, refreshProfile } = useAuth();
  const isSignedIn = user !== null;
  useEffect(() => {
    if (!isSignedIn) return;
    let follower: Follower | undefined;
    const callOff = afterStart(() => {
      follower = followLive({
        name: 'own-access',
        feeds: [{ table: 'access_changes' }],
        getClient: getOwnClient,
        onEvent: () => void refreshProfile(),
        reload: refreshProfile,
        // Changes from before the connection stood aren't reported.
        onLive: (isLive) => isLive && void refreshProfile(),
      });
    });
    return () => {
      callOff();
      follower?.stop();
    };
  }, [isSignedIn, refreshProfile]);
}
