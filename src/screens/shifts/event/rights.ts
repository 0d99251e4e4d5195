import type { UserProfile } from '@/api/userProfile';

type Rights = Pick<UserProfile, 'levelNumber' | 'scheduling' | 'eventOps'>;

const SEES_ALL_FROM = 6;
const OPENS_EVENTS_FROM = 4;

/** Who may open the page of somebody else's shift. */
export function maySeeAllShifts(profile: Rights | null): boolean {
  return profile !== null && (isStaff(profile) || profile.levelNumber >= SEES_ALL_FROM);
}

/** Who may open the page of an event in which they have no shift. */
export function mayOpenEvents({ eventOps, levelNumber }: Rights): boolean {
  return eventOps && levelNumber >= OPENS_EVENTS_FROM;
}

const isStaff = ({ scheduling, eventOps }: Rights) => scheduling || eventOps;
