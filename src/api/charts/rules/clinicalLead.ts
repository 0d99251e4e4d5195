import type { UserProfile } from '@/api/userProfile';

const LEAD_ROLE = 'RN';
const LEAD_LEVEL = 4;

type Qualification = Pick<UserProfile, 'role' | 'approvedRoles' | 'levelNumber'>;

/** Nurses, and those who run things: they may skip triage at intake and put others on a care team. */
export function isClinicalLead(profile: Qualification | null | undefined): boolean {
  if (!profile) return false;
  const { role, approvedRoles, levelNumber } = profile;
  return role === LEAD_ROLE || approvedRoles.includes(LEAD_ROLE) || levelNumber >= LEAD_LEVEL;
}
