import type { PoolBidder } from '@/api/scheduling/requests/pools';

export type SelectionMode = 'multi' | 'single';

export interface Picks {
  openingsRemaining: number;
  selectedUserIds: ReadonlySet<string>;
  selectionMode: SelectionMode;
  /** Replaces the limit that the number of openings sets. */
  maxSelections?: number;
}

function limitOf({ maxSelections, selectionMode, openingsRemaining }: Picks): number {
  return maxSelections ?? (selectionMode === 'single' ? 1 : openingsRemaining);
}

export function canAssign(picks: Picks): boolean {
  const { size } = picks.selectedUserIds;
  return picks.openingsRemaining > 0 && size > 0 && size <= Math.max(1, limitOf(picks));
}

/**
 * Whether a tap can pick a bidder, or remove the pick. Removing is always possible. Where only one person can be picked, a
 * new pick replaces the first.
 */
export function canToggle({ userBubbleId, reaffirmRequiredAt }: PoolBidder, picks: Picks): boolean {
  if (picks.selectedUserIds.has(userBubbleId)) return true;
  if (picks.openingsRemaining === 0 || reaffirmRequiredAt) return false;
  return picks.selectionMode === 'single' || picks.selectedUserIds.size < limitOf(picks);
}

export function assignLabel(
  { selectedUserIds, openingsRemaining, selectionMode }: Picks,
  own?: string,
): string {
  if (selectedUserIds.size > 0) return own ?? `Assign Selected (${selectedUserIds.size})`;
  if (openingsRemaining === 0) return 'All openings filled';
  return selectionMode === 'single' ? 'Select a provider to assign' : 'Select providers to assign';
}
