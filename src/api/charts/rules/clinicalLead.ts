import type { UserProfile } from '@/api/userProfile';

const LEAD_ROLE = 'RN';
const LEAD_LEVEL = 4;

type Qualification = Pick<UserProfile, 'role' | 'approvedRoles' | 'levelNumber'>;

/** Nurses and users of a high level: they may skip triage at intake and put others on a care team. */
export function isClinicalLead(profile: Qualification | null | undefined): boolean {
  if (!profile) return false;
  const { role, approvedRoles, levelNumber } = profile;
  return role === LEAD_ROLE || approvedRoles.includes(LEAD_ROLE) || levelNumber >= LEAD_LEVEL;
}

const SENIOR_LEVEL = 5;

/** Whether the user may document every patient without joining the care team. */
export function writesInEveryChart(profile: Pick<UserProfile, 'levelNumber' | 'charting'>): boolean {
  return profile.levelNumber >= SENIOR_LEVEL && Boolean(profile.charting);
}
