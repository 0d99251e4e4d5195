import type { AccessTest } from '@/contexts/session/useAccessGuard';

export const recruits: AccessTest = (user) => user.recruitment;
