import { useAuth } from '../contexts/session/AuthProvider';
import { showAlert } from '../services/alert';

/** Signs out, if the user says that they mean it. */
export function useSignOut(): () => void {
  const { logout } = useAuth();
  return () =>
    showAlert('Sign Out', 'Are you sure you want to sign out?', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Sign Out', style: 'destructive', onPress: () => void logout() },
    ]);
}
