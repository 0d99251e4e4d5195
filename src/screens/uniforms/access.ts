import { guardedFor } from '@/components/states/Guarded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

const runsUniforms: AccessTest = ({ uniformMgmt }, level) => level >= 5 && uniformMgmt;

/** For screens that buyers see too. */
export function useCanManage(): boolean {
  const { userProfile } = useAuth();
  return userProfile !== null && runsUniforms(userProfile, userProfile.levelNumber);
}

export const forUniformManagers = guardedFor({ feature: 'Uniform Manager', test: runsUniforms });
