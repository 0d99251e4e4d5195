/*
 * Lists the people of a pool who are no longer up for picking, under headings that start folded
 * and show how many there are. Both lists turn their people into the same kind of row and leave
 * the folding to a shared wrapper. Each wrapper remembers on its own whether it is open.
 */
import { useState, type ReactNode } from 'react';

import type { PoolAssignedUser, PoolDeclinedUser } from '@/api/scheduling/requests/pools';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';

import { MemberPicture } from './MemberPicture';

/** The people who have declined the shift, can't come, or were declined by a scheduler. */
export function DeclinedUsers({ people }: { people: PoolDeclinedUser[] }) {
  // The note joins the refusal and the reason, if there is one: "Not Available · On leave". A
  // state that REFUSALS doesn't list reads "Not Interested".
  return (
    <Folded title="DECLINED / UNAVAILABLE" count={people.length}>
      {people.map(({ userBubbleId, userId, userName, state, reason }) => (
        <Member
          key={userId ?? userBubbleId}
          name={userName}
          note={[REFUSALS[state] ?? 'Not Interested', reason].filter(Boolean).join(' · ')}
        />
      ))}
    </Folded>
  );
}

/**
 * Partial makes a lookup possibly undefined in the types, which is what calls for the fallback
 * above.
 */
const REFUSALS: Partial<Record<string, string>> = {
  not_available: 'Not Available',
  auto_rejected_for_conflict: 'Not Available',
  declined_by_scheduler: 'Declined by scheduling',
};

export function AssignedUsers({ people }: { people: PoolAssignedUser[] }) {
  // The key joins shift and person, so somebody with two shifts in the pool gets two distinct
  // rows.
  return (
    <Folded title="ALREADY ASSIGNED" count={people.length}>
      {people.map(({ userBubbleId, shiftId, userName, primaryRole, photoUrl }) => (
        <Member
          key={shiftId + userBubbleId}
          name={userName}
          photo={photoUrl}
          note={`${primaryRole || 'Provider'} · Assigned`}
        />
      ))}
    </Folded>
  );
}

interface FoldedProps {
  title: string;
  count: number;
  children: ReactNode;
}

/** A list of people that can be unfolded. Draws nothing if there is nobody in it. */
function Folded({ title, count, children }: FoldedProps) {
  // The hook must run before the early return: the count can go from zero to one between renders,
  // and React needs the same hooks each time. The open state also survives while the list is
  // empty.
  const [isOpen, setOpen] = useState(false);
  if (count === 0) return null;
  // The children are passed in even while folded, but their rows are only mounted once the list is
  // opened.
  return (
    <Column gap="sm">
      <Touchable aria-expanded={isOpen} onPress={() => setOpen(!isOpen)}>
        <Row justify="between" gap="sm">
          <Text shrink size="caption" weight="semiBold" color="textQuiet">
            {`${title} (${count})`}
          </Text>
          <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} color="textQuiet" />
        </Row>
      </Touchable>
      {isOpen && children}
    </Column>
  );
}

function Member({ name, photo, note }: { name: string | undefined; photo?: string; note: string }) {
  return (
    <Row gap={12}>
      <MemberPicture name={name} photo={photo} size={28} />
      <Column fill>
        <Text weight="medium">{name || 'Unknown'}</Text>
        <Text size="note" color="textQuiet" numberOfLines={2}>
          {note}
        </Text>
      </Column>
    </Row>
  );
}
