import type { UniformOrder } from '@/api/uniforms/order';
import { guardedFor } from '@/components/states/Guarded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

const runsUniforms: AccessTest = ({ uniformMgmt }, level) => level >= 5 && uniformMgmt;

/** Whether the user manages orders, for screens that buyers see too. */
export function useCanManage(): boolean {
  const { userProfile } = useAuth();
  return userProfile !== null && runsUniforms(userProfile, userProfile.levelNumber);
}

/** Why a manager may neither refund nor cancel an order, or null. The server has the same rule. */
export function useRefundLock({ customer }: UniformOrder): string | null {
  const { user } = useAuth();
  const isOwn = user !== null && customer.bubbleUserId === user.userId;
  return isOwn ? "You can't refund or cancel your own order." : null;
}

export const forUniformManagers = guardedFor({ feature: 'Uniform Manager', test: runsUniforms });
