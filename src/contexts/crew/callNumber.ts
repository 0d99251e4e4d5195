type Show = (incidentNum: string) => void;

let show: Show | null = null;

/**
 * Sets the function that can show a call's number over everything else, even over the app's lock. Null when its component
 * goes away.
 */
export const setShowCallNumber = (next: Show | null): void => void (show = next);

/**
 * Announces a call by its number alone, where others may read along or no more is known yet. False if the number couldn't be
 * shown.
 */
export function showCallNumber(incidentNum: string): boolean {
  show?.(incidentNum);
  return show !== null;
}
