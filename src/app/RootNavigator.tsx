import { Activity, useEffect, useState } from 'react';

import { LoadingState } from '../components/states/LoadingState';
import { useAuth } from '../contexts/session/AuthProvider';
import { useOnboarding } from '../contexts/session/OnboardingProvider';
import { useAccessNews } from '../contexts/session/useAccessNews';
import { useActivityHeartbeat } from '../contexts/session/useActivityHeartbeat';
import { OnboardingFlow } from '../screens/onboarding/OnboardingFlow';
import { telemetry } from '../services/reports/telemetry';
import { followLinks } from './deepLinks';
import { OpeningLink } from './OpeningLink';
import { Screens } from './Screens';
import { SplashScreen } from './SplashScreen';

/**
 * Decides what fills the screen: the loading state, the onboarding of the first run, the signed-out screens or the signed-in
 * ones.
 */
export function RootNavigator() {
  const { isLoading, user, isSignedIn, logout } = useAuth();
  const { isOnboardingComplete, isCheckingOnboarding } = useOnboarding();
  const [isSplashShowing, setSplashShowing] = useState(true);
  const mode = isSplashShowing ? 'hidden' : 'visible';

  useAccessNews();
  useActivityHeartbeat();
  useTelemetry();
  useEffect(() => followLinks({ isSignedIn, signOut: logout }), [isSignedIn, logout]);

  return (
    <>
      {isSplashShowing && <SplashScreen onAnimationComplete={() => setSplashShowing(false)} />}
      {/*
        The next screen is rendered while the splash plays, which loads its code, and anew when the splash has ended: React
        doesn't pass every change on to what is hidden.
      */}
      <Activity key={mode} mode={mode}>
        {isLoading || isCheckingOnboarding ? (
          <LoadingState />
        ) : !isOnboardingComplete ? (
          <OnboardingFlow onComplete={() => {}} />
        ) : (
          <Screens isSignedIn={user !== null} />
        )}
      </Activity>
      <OpeningLink />
    </>
  );
}

/** Tells the telemetry who is signed in: by their chat account, or by their legacy id if they have no chat account. */
function useTelemetry(): void {
  const { user } = useAuth();
  const accessToken = user?.chatToken || user?.token || undefined;
  const usersId = user?.chatUserId || user?.userId || undefined;
  useEffect(() => telemetry.init(), []);
  useEffect(() => telemetry.setAuth({ accessToken, usersId }), [accessToken, usersId]);
}
