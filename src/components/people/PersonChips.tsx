/*
 * Draws the chosen people as a wrapping row of chips and hands back the id of one who is removed;
 * the list itself stays with the caller.
 */
import type { ChatUserSummary } from '@/api/chat/types';
import type { AccountId } from '@/lib/ids';

import { Row } from '../basics/Box';
import { RemovableChip } from '../basics/RemovableChip';

interface PersonChipsProps {
  people: readonly ChatUserSummary[];
  /** Without it, nobody can be removed. */
  onRemove?: (id: AccountId) => void;
}

/** The people chosen so far. */
export function PersonChips({ people, onRemove }: PersonChipsProps) {
  // An empty row would still take up a gap in the caller's column.
  if (people.length === 0) return null;
  return (
    <Row wrap gap="sm">
      {people.map(({ id, displayName, unreached }) => (
        <RemovableChip
          key={id}
          label={displayName}
          warning={unreached && 'warning'}
          onRemove={onRemove && (() => onRemove(id))}
        />
      ))}
    </Row>
  );
}
