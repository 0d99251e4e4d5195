import { useAuth } from '../contexts/session/AuthProvider';
import { askFirst } from '../services/ask';
import { drafts } from '../services/drafts';

/** Asked on the lock screen too, where no other alert shows. */
export const SIGN_OUT_QUESTION = 'Sign Out';

/** Signs out, if the user says that they mean it. */
export function useSignOut(): () => Promise<void> {
  const { logout } = useAuth();
  return async () => {
    const hasDrafts = (await drafts.count()) > 0;
    const loss = ' What you began on this phone and have not sent yet gets lost.';
    askFirst(SIGN_OUT_QUESTION, `Are you sure you want to sign out?${hasDrafts ? loss : ''}`, {
      yes: 'Sign Out',
      isDestructive: true,
      then: logout,
    });
  };
}
