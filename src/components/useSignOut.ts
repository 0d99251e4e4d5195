import { charting } from '../contexts/charts/sendWaiting';
import { useAuth } from '../contexts/session/AuthProvider';
import { askFirst } from '../services/ask';
import { actionsUnderWay } from '../services/location/requiredLocation';

export const SIGN_OUT_QUESTION = 'Sign Out';
export const RESET_LINK_QUESTION = 'Set a new password?';
export const RESET_LINK_PROBLEM = 'Reset link problem';
/** What helps people out of a locked app, where no other alert shows. */
export const SHOWN_WHEN_LOCKED = [SIGN_OUT_QUESTION, RESET_LINK_QUESTION, RESET_LINK_PROBLEM];

/** Signs out, if the user says that they mean it. */
export function useSignOut(): () => void {
  const { logout } = useAuth();
  return () =>
    askFirst(SIGN_OUT_QUESTION, ['Are you sure you want to sign out?', ...whatIsLost()].join('\n\n'), {
      yes: 'Sign Out',
      isDestructive: true,
      then: logout,
    });
}

/** Nobody else can send it. */
const UNSENT =
  'Some of what you documented for patients is not sent yet. It waits until you sign in on this phone again.';

const whatIsLost = () => [
  ...(charting.some(({ findUnsent }) => findUnsent().length > 0) ? [UNSENT] : []),
  ...actionsUnderWay().map(
    (action) => `Your phone is still looking for its position to ${action}. It won't if you sign out now.`,
  ),
];
