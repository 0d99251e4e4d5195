import type { AdminShiftResponse } from '@/api/scheduling/requests/pools';
import type { ColorValue } from '@/components/basics/useColor';

type Answer = Pick<AdminShiftResponse, 'state' | 'adminOutcome' | 'isAssigned'>;

/** Whether a provider wants the shift and nobody has decided about it yet. */
export function isUndecided({ state, adminOutcome, isAssigned }: Answer): boolean {
  return state === 'interested' && !adminOutcome && !isAssigned;
}

/** Undecided responses come first, then those of chosen providers, each from the earliest on. */
export function inOrder(responses: readonly AdminShiftResponse[]): AdminShiftResponse[] {
  const rankOf = (response: Answer) => {
    if (isUndecided(response)) return 0;
    return response.isAssigned || response.adminOutcome === 'approved' ? 1 : 2;
  };
  return [...responses].sort(
    (a, b) => rankOf(a) - rankOf(b) || Date.parse(a.respondedAt) - Date.parse(b.respondedAt),
  );
}

export function badgeFor({ state, adminOutcome, isAssigned }: Answer): { label: string; color: ColorValue } {
  if (isAssigned) return { label: 'Assigned', color: 'success' };
  if (adminOutcome === 'approved') return { label: 'Approved', color: 'success' };
  if (adminOutcome) return { label: 'Declined', color: 'textQuiet' };
  if (state === 'interested') return { label: 'Interested', color: 'alert' };
  return { label: 'Not available', color: 'textQuiet' };
}
