import { askFirst } from '@/services/ask';

export const askToDiscard = (discard: () => void) =>
  askFirst('Discard this entry?', 'It is on this phone only.', {
    yes: 'Discard',
    no: 'Keep it',
    isDestructive: true,
    then: discard,
  });
