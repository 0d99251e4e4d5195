import { guardedFor } from '@/components/states/Guarded';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

export const managesPeople: AccessTest = ({ manageUsers }, level) => manageUsers && level >= 4;

export const forPeopleManagers = guardedFor({ feature: 'User Management', test: managesPeople });
