import { useAuth } from '@/contexts/session/AuthProvider';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

export const runsUniforms: AccessTest = ({ uniformMgmt }, level) => level >= 5 && uniformMgmt;

/** For screens that buyers see too. */
export function useCanManage(): boolean {
  const { userProfile } = useAuth();
  return userProfile !== null && runsUniforms(userProfile, userProfile.levelNumber);
}
