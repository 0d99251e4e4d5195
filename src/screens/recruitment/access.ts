/*
 * Wraps recruitment screens in a guard that tests the user's recruitment flag.
 */
import { guardedFor } from '@/components/states/Guarded';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

const recruits: AccessTest = (user) => user.recruitment;

export const forRecruiters = guardedFor({ feature: 'Recruitment', test: recruits });
