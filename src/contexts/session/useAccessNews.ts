import { useEffect } from 'react';

import { afterStart } from '@/lib/state/afterStart';
import { followLive, type Follower } from '@/services/data/live';
import { getOwnClient } from '@/services/supabaseData';

import { useAuth } from './AuthProvider';

/** Whose account is ended sees nothing more from then on, also in an app that is open. */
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
        // What was changed before is told to nobody.
        onLive: (isLive) => isLive && void refreshProfile(),
      });
    });
    return () => {
      callOff();
      follower?.stop();
    };
  }, [isSignedIn, refreshProfile]);
}
