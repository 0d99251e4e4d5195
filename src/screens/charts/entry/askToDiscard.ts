import { askFirst } from '@/services/ask';

/** For what somebody has entered for a patient and the server doesn't have. */
export const askToDiscard = (discard: () => void) =>
  askFirst('Discard this entry?', 'It is on this phone only.', {
    yes: 'Discard',
    no: 'Keep it',
    isDestructive: true,
    then: discard,
  });
