import type { UserProfile } from '../userProfile';

type Rights = Pick<UserProfile, 'levelNumber' | 'scheduling' | 'eventOps' | 'timeReview'>;

const ADMINISTERS_FROM = 3;
const READS_ANSWERS_FROM = 4;
const MANAGES_GROUPS_FROM = 7;

/** Whether the user sees an event's administration, with actions that can't be undone. */
export function mayAdministerEvents(profile: Omit<Rights, 'timeReview'> | null): boolean {
  return (
    profile !== null && (profile.scheduling || profile.eventOps || profile.levelNumber >= ADMINISTERS_FROM)
  );
}

export function mayOpenEventChats(profile: Rights | null): boolean {
  return (
    profile !== null && (profile.scheduling || profile.eventOps || profile.levelNumber >= MANAGES_GROUPS_FROM)
  );
}

/** Whether the user may read what providers answered to a shift. */
export function mayReadAnswers(profile: Rights | null): boolean {
  return profile !== null && (profile.scheduling || profile.levelNumber >= READS_ANSWERS_FROM);
}

/** Whether the user may check providers in, or take a check-in back. */
export function mayCorrectAttendance(profile: Rights | null): boolean {
  return profile !== null && (profile.timeReview || profile.scheduling || profile.eventOps);
}
