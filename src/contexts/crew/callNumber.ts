type Show = (incidentNum: string) => void;

let show: Show | null = null;

/** Whoever can draw over what the user sees now: over the lock's page, too. Null when it goes away. */
export const setShowCallNumber = (next: Show | null): void => void (show = next);

/**
 * Tells of a call by its number alone, where others may read along or no more is known yet. False when nobody could see
 * it.
 */
export function showCallNumber(incidentNum: string): boolean {
  show?.(incidentNum);
  return show !== null;
}
