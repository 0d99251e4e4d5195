import type { UserProfile } from '../userProfile';

type Rights = Pick<UserProfile, 'levelNumber' | 'scheduling' | 'eventOps' | 'timeReview'>;

const ADMINISTERS_FROM = 3;
const READS_ANSWERS_FROM = 4;
const MANAGES_GROUPS_FROM = 7;

/** Who finds the way to an event's administration, and to what can't be taken back there. */
export function mayAdministerEvents(profile: Omit<Rights, 'timeReview'> | null): boolean {
  return (
    profile !== null && (profile.scheduling || profile.eventOps || profile.levelNumber >= ADMINISTERS_FROM)
  );
}

/** Who opens chats for an event. */
export function mayOpenEventChats(profile: Rights | null): boolean {
  return (
    profile !== null && (profile.scheduling || profile.eventOps || profile.levelNumber >= MANAGES_GROUPS_FROM)
  );
}

/** Who reads what providers answered to a shift. */
export function mayReadAnswers(profile: Rights | null): boolean {
  return profile !== null && (profile.scheduling || profile.levelNumber >= READS_ANSWERS_FROM);
}

/** Who checks providers in, or takes a check-in back. */
export function mayCorrectAttendance(profile: Rights | null): boolean {
  return profile !== null && (profile.timeReview || profile.scheduling || profile.eventOps);
}
