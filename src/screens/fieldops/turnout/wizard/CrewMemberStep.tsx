/*
 * Lets the user pick the person who gets equipment, from the whole roster or from one tour's crew.
 * Both sources are brought into the same member shape, filtered by the search text and shown with
 * a badge for equipment already issued. A badge doesn't block the choice: a tap on any row hands
 * the member to `onSelect`.
 */
import { useState } from 'react';

import { eventCrews, type EventCrews } from '@/api/turnout/crews';
import { tourOf } from '@/api/turnout/roster';
import { eventTurnouts } from '@/api/turnout/turnouts';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column } from '@/components/basics/Box';
import { ChoiceSearch } from '@/components/lists/ChoiceList';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { EmptyState } from '@/components/states/EmptyState';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { isNamed } from '@/lib/text/containsText';

import type { TurnoutCrewMember } from './useTurnoutForm';

interface CrewMemberStepProps {
  eventId: string;
  /** The `tourKey` of a unit's tour, to offer only its crew. */
  tour: string | undefined;
  onSelect: (member: TurnoutCrewMember) => void;
}

export function CrewMemberStep({ eventId, tour, onSelect }: CrewMemberStepProps) {
  // Stays empty when a tour is given, as the search field is then left out.
  const [text, setText] = useState('');
  const crews = useLoaded(eventCrews(eventId));
  // Only the data is taken, so the list doesn't wait for the turnouts or fail with them. Until
  // they arrive, the rows simply have no badges.
  const turnouts = useLoaded(eventTurnouts(eventId)).data;
  // Looks up a status by person. If a provider occurs twice, the later turnout's status wins.
  const statusOf = new Map(turnouts?.map(({ providerId, status }) => [providerId, status]));
  return (
    <Column fill>
      {!tour && <ChoiceSearch text={text} onChangeText={setText} placeholder="Search crew members..." />}
      <LoadedList
        {...crews}
        data={crews.data && membersOf(crews.data, tour).filter(({ fullName }) => isNamed([fullName], text))}
        keyOf={({ id }) => id}
        isCard
        renderItem={(member) => (
          <ListRow
            left={<Avatar name={member.fullName} />}
            title={member.fullName}
            subtitle={[member.role, member.unitIdSearchable].filter(Boolean).join(' · ')}
            badge={<IssuedBadge status={statusOf.get(member.id)} />}
            onPress={() => onSelect(member)}
          />
        )}
        placeholder={<LoadingState label="Loading crew roster..." />}
        empty={<EmptyState icon="people-outline" title="No crew members found" />}
      />
    </Column>
  );
}

/**
 * No turnout gives no badge, and `returned` gives “Returned”. Whatever else the status says counts
 * as “Issued”, so a new status would show as issued too.
 */
function IssuedBadge({ status }: { status: string | undefined }) {
  if (!status) return null;
  if (status === 'returned') return <Badge label="Returned" />;
  return <Badge icon="checkmark" label="Issued" tone="success" />;
}

function membersOf({ roster, tours }: EventCrews, tour: string | undefined): TurnoutCrewMember[] {
  if (!tour) {
    // The roster uses null for somebody without a unit, but the form's member type wants
    // undefined. The subtitle drops the missing unit along with its dot.
    return roster.map(({ unitIdSearchable, ...member }) => ({
      ...member,
      unitIdSearchable: unitIdSearchable ?? undefined,
    }));
  }
  // A key that matches no tour ends in an empty crew, and so in the list's empty state rather than
  // in an error.
  const { crew = [], unitIdSearchable } = tourOf(tours, tour) ?? {};
  // Crew entries carry no unit of their own, so each one takes the tour's sign.
  return crew.map(({ providerId, name, role }) => ({
    id: providerId,
    fullName: name,
    role,
    unitIdSearchable,
  }));
}
