import type { LegacyUserId } from '@/lib/ids';
import { isNamed } from '@/lib/text/containsText';

import type { CrewRosterMember, UnitTour } from './crews';
import { returnablesOf } from './equipment';
import type { CrewTurnout } from './turnouts';

const LOGGED_OFF = 'OOS - Logged Off';

/** A unit may have several tours in a day. */
export const tourKey = (tour: Pick<UnitTour, 'unitBubbleId' | 'tourStart'>) =>
  `${tour.unitBubbleId}::${tour.tourStart}`;

/** If the tour's shifts were moved meanwhile, the unit's nearest tour is taken for it. */
export function tourOf(tours: readonly UnitTour[], key: string): UnitTour | undefined {
  const [unit, start] = key.split('::');
  const distance = ({ tourStart }: UnitTour) => Math.abs(Date.parse(tourStart) - Date.parse(start!));
  return (
    tours.find((tour) => tourKey(tour) === key) ??
    tours
      .filter(({ unitBubbleId, crew }) => unitBubbleId === unit && crew.length > 0)
      .sort((a, b) => distance(a) - distance(b))[0]
  );
}

/** The tours that touch today, by the phone's own calendar. */
export function toursOfToday(tours: readonly UnitTour[], now = new Date()): UnitTour[] {
  const today = new Date(now).setHours(0, 0, 0, 0);
  const tomorrow = new Date(today).setDate(new Date(today).getDate() + 1);
  return tours.filter(
    ({ tourStart, tourEnd }) =>
      tourEnd !== null && Date.parse(tourStart) < tomorrow && Date.parse(tourEnd) > today,
  );
}

/** What each person carries now. */
export function equippedOf(turnouts: readonly CrewTurnout[]): Map<LegacyUserId, CrewTurnout> {
  return new Map(turnouts.flatMap((held) => (held.status === 'active' ? [[held.providerId, held]] : [])));
}

export type NextStep = 'equip' | 'activate' | null;

/** What a tour needs next before its unit can be sent. */
export function nextStepOf({ crew, unitStatus }: UnitTour, equipped: ReadonlyMap<string, unknown>): NextStep {
  if (crew.length === 0) return null;
  if (!crew.every(({ providerId }) => equipped.has(providerId))) return 'equip';
  return unitStatus === LOGGED_OFF ? 'activate' : null;
}

export type StaffRow =
  | { name: string; held: CrewTurnout }
  /** Somebody who has no equipment. */
  | { name: string; member: CrewRosterMember };

interface StaffFacts {
  roster: readonly CrewRosterMember[];
  turnouts: readonly CrewTurnout[];
  /** The tours whose cards are shown. Their crews are listed on the cards. */
  shownTours: readonly UnitTour[];
}

/** Everybody who stands on no unit's card, by their last name. */
export function staffRows({ roster, turnouts, shownTours }: StaffFacts): StaffRow[] {
  const onCards = new Set(shownTours.flatMap(({ crew }) => crew.map(({ providerId }) => providerId)));
  const equipped = equippedOf(turnouts);
  const rows: StaffRow[] = [
    ...[...equipped.values()]
      .filter(({ providerId }) => !onCards.has(providerId))
      .map((held) => ({ name: held.providerName ?? '', held })),
    ...roster
      .filter(({ id }) => !onCards.has(id) && !equipped.has(id))
      .map((member) => ({ name: member.fullName, member })),
  ];
  return rows.sort((a, b) => lastNameOf(a.name).localeCompare(lastNameOf(b.name)));
}

/** Whether equipment is still missing when no unit works any more: then people open the roster to look for it. */
export function isMissingAmong(staff: readonly StaffRow[], tours: readonly UnitTour[], now: number): boolean {
  const isOver = tours.every(({ tourEnd }) => Date.parse(tourEnd ?? '') < now);
  return isOver && staff.some((row) => 'held' in row && returnablesOf(row.held).length > 0);
}

const lastNameOf = (name: string) => name.trim().split(' ').at(-1)!.toLowerCase();

export function searchStaff(rows: readonly StaffRow[], text: string): StaffRow[] {
  return rows.filter(({ name }) => isNamed([name], text));
}
