import type { AccessTest } from '@/contexts/session/useAccessGuard';

export const managesPeople: AccessTest = ({ manageUsers }, level) => manageUsers && level >= 4;
