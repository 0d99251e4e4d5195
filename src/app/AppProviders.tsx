import type { ReactNode } from 'react';

import { CareTeamGateHost } from '../components/charts/CareTeamGateDialog';
import { AlertHost } from '../components/overlays/AlertHost';
import { TextQuestionHost } from '../components/overlays/TextQuestionHost';
import { FilmCameraHost } from '../components/pictures/FilmCameraHost';
import { UnsentCharting } from '../contexts/charts/UnsentCharting';
import { ChatProvider } from '../contexts/chat/ChatProvider';
import { ChatTabProvider } from '../contexts/chat/ChatTabProvider';
import { ActiveAssignmentProvider } from '../contexts/crew/ActiveAssignmentProvider';
import { OpsTaskProvider } from '../contexts/fieldops/OpsTaskProvider';
import { AuthProvider } from '../contexts/session/AuthProvider';
import { ImpersonationProvider, useMayChange } from '../contexts/session/ImpersonationProvider';
import { OnboardingProvider } from '../contexts/session/OnboardingProvider';
import { SessionLockProvider, useSessionLock } from '../contexts/session/SessionLockProvider';
import { ShiftNudgeProvider, useShiftNudge } from '../contexts/shifts/ShiftNudgeProvider';
import { ShiftProvider } from '../contexts/shifts/ShiftProvider';
import { ThemeSync } from '../contexts/shell/ThemeSync';
import { AdminTimesheetProvider } from '../contexts/timesheets/AdminTimesheetProvider';
import { CartProvider } from '../contexts/uniforms/CartProvider';
import { LockScreen } from '../screens/auth/LockScreen';
import { AppSettingsProvider } from '../theme/AppSettings';
import { ErrorBoundary } from './ErrorBoundary';

/** The state that the whole app shares, and what covers every screen. */
export function AppProviders({ children }: { children: ReactNode }) {
  return (
    <AppSettingsProvider>
      <ErrorBoundary>
        <OnboardingProvider>
          <AuthProvider>
            <ThemeSync />
            <CareTeamGateHost />
            <SessionLockProvider cover={LockScreen}>
              <ShiftNudgeProvider>
                <ImpersonationProvider>
                  <UnsentCharting />
                  <FilmCameraHost />
                  <ChatProvider>
                    <ChatTabProvider>
                      <ShiftProvider>
                        <ActiveAssignmentProvider>
                          <ShiftNudgeCover />
                          <AdminTimesheetProvider>
                            <OpsTaskProvider>
                              <CartProvider>{children}</CartProvider>
                            </OpsTaskProvider>
                          </AdminTimesheetProvider>
                        </ActiveAssignmentProvider>
                      </ShiftProvider>
                    </ChatTabProvider>
                  </ChatProvider>
                </ImpersonationProvider>
              </ShiftNudgeProvider>
            </SessionLockProvider>
          </AuthProvider>
        </OnboardingProvider>
      </ErrorBoundary>
      <TextQuestionHost />
      <AlertHost />
    </AppSettingsProvider>
  );
}

/**
 * Asks a provider who is still clocked in after their shift whether they still work, and hides everything else meanwhile. It
 * stands inside `ActiveAssignmentProvider` because checking out depends on the provider's call. An onlooker doesn't see it:
 * they could neither answer for the provider nor leave.
 */
function ShiftNudgeCover() {
  const { nudge } = useShiftNudge();
  const { isLocked } = useSessionLock();
  const mayChange = useMayChange();
  if (!nudge || isLocked || !mayChange) return null;
  const { ShiftNudgeOverlay }: typeof import('../screens/shifts/ShiftNudgeOverlay') =
    // eslint-disable-next-line @typescript-eslint/no-require-imports -- run when somebody forgot to check out
    require('../screens/shifts/ShiftNudgeOverlay');
  return <ShiftNudgeOverlay />;
}
