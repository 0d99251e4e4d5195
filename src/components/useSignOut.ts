import { useAuth } from '../contexts/session/AuthProvider';
import { askFirst } from '../services/ask';

/** These are asked on the lock screen too, where no other alert shows. */
export const SIGN_OUT_QUESTION = 'Sign Out';
export const RESET_LINK_QUESTION = 'Set a new password?';

/** Signs out, if the user says that they mean it. */
export function useSignOut(): () => void {
  const { logout } = useAuth();
  return () =>
    askFirst(SIGN_OUT_QUESTION, 'Are you sure you want to sign out?', {
      yes: 'Sign Out',
      isDestructive: true,
      then: logout,
    });
}
