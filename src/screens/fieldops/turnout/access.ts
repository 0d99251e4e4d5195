/*
 * Lets people into crew turnout if they have either event operations or the dispatch console.
 */
import { guardedFor } from '@/components/states/Guarded';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

export const runsUnits: AccessTest = ({ eventOps, dispatchConsole }) => eventOps || dispatchConsole;

export const forCrewTurnout = guardedFor({ feature: 'Crew Turnout', test: runsUnits });
