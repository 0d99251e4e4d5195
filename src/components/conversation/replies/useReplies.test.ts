import { messageOf } from '../testMessage';

import { joinReplies } from './useReplies';

const at = (id: string, minute: number, parts = {}) =>
  messageOf({ id, text: id, createdDate: `2026-07-04T22:0${minute}:00Z`, ...parts });
const idsOf = (replies: { id: string }[]) => replies.map(({ id }) => id).join(' ');

test('what waits on the phone stands last, whatever its clock says, and nothing twice', () => {
  const waiting = at('waiting', 1, { localDeliveryStatus: 'queued' });
  const stored = [at('deleted meanwhile', 2, { localDeliveryStatus: 'synced' }), at('first', 3), waiting];
  const justSent = at('just sent', 6, { localDeliveryStatus: 'synced' });

  expect(idsOf(joinReplies(undefined, stored, []))).toBe('deleted meanwhile first waiting');
  const listed = [at('first', 3), at('second', 4)];
  expect(idsOf(joinReplies(listed, stored, [justSent]))).toBe('first second just sent waiting');
  expect(idsOf(joinReplies([...listed, justSent], stored, [justSent, at('waiting', 7)]))).toBe(
    'first second just sent waiting',
  );
});
