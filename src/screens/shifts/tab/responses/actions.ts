/*
 * Defines which changes a provider can make to an answer and carries them out. `ACTIONS` offers
 * the choices, `withAction` works out the list that is shown at once, and `send` makes the same
 * change on the server.
 */
import { answerShifts, clearShiftResponses } from '@/api/marketplace/interest';
import type { ResponseState, ShiftResponse } from '@/api/marketplace/responses';
import type { Choice } from '@/components/lists/ChoiceRow';

/**
 * `remove` takes the answer away altogether. The other two are also values of `ResponseState`,
 * which is why `withAction` can store them as the new state.
 */
export type ResponseAction = 'interested' | 'remove' | 'not_available';

type KeyedChoice = Choice & { key: ResponseAction };

/**
 * Offered in the same words after either kind of refusal.
 */
const INTERESTED_AFTER_ALL: KeyedChoice = {
  key: 'interested',
  icon: 'hand-right',
  title: "I'm interested after all",
  subtitle: 'Put me in the pool for this shift.',
  color: 'success',
};

/** What the provider may still change, by what they have answered. */
export const ACTIONS: Record<ResponseState, KeyedChoice[]> = {
  not_interested: [
    INTERESTED_AFTER_ALL,
    {
      key: 'remove',
      icon: 'arrow-undo',
      title: 'Undo — show me this shift again',
      subtitle: 'Clear my response. The shift returns to Open Shifts.',
      color: 'success',
    },
  ],
  not_available: [
    INTERESTED_AFTER_ALL,
    {
      key: 'remove',
      icon: 'arrow-undo',
      title: "I'm available again",
      subtitle: 'Remove the schedule block. The shift returns to Open Shifts.',
      color: 'success',
    },
  ],
  interested: [
    {
      key: 'remove',
      icon: 'arrow-undo',
      title: 'Withdraw my bid',
      subtitle: 'Take me out of the pool. The shift goes back to Open Shifts.',
      color: 'destructive',
    },
    {
      key: 'not_available',
      icon: 'calendar-clear-outline',
      title: "I'm no longer available",
      subtitle: 'Withdraw and block this time on my schedule.',
      color: 'alert',
    },
  ],
};

/** Changes the provider's answer. Resolves to how many were changed, which is none if a scheduler was faster. */
export function send(response: ShiftResponse, action: ResponseAction): Promise<number> {
  // A response can stand for several identical openings, and all of them are changed in one call.
  const { poolShiftIds } = response;
  if (action === 'remove') return clearShiftResponses({ shiftIds: poolShiftIds });
  return answerShifts(poolShiftIds, action, response);
}

/** The list of answers after this change. */
export function withAction(
  responses: ShiftResponse[],
  { id }: ShiftResponse,
  action: ResponseAction,
): ShiftResponse[] {
  // Both branches build a new list and leave the old one as it was. Any action but `remove` also
  // sets `updatedAt` to now, so the card shows a fresh age and the story gains the entry about an
  // update.
  if (action === 'remove') return responses.filter((response) => response.id !== id);
  return responses.map((response) =>
    response.id === id ? { ...response, state: action, updatedAt: new Date().toISOString() } : response,
  );
}
