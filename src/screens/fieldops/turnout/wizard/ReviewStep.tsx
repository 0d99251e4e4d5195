/*
 * Shows the person and the items they will have, purely from its props, and changes nothing.
 */
import type { EquipmentItem } from '@/api/turnout/equipment';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { colors } from '@/theme/tokens';

import type { TurnoutCrewMember } from './useTurnoutForm';

interface ReviewStepProps {
  /**
   * Null until somebody is chosen, which shows as “Unknown”.
   */
  person: TurnoutCrewMember | null;
  /**
   * Labels serve as React keys in the list, so two items must not share one. An empty list shows a
   * line of text instead of rows.
   */
  items: readonly EquipmentItem[];
}

/** A last look at who gets what. */
export function ReviewStep({ person, items }: ReviewStepProps) {
  return (
    <>
      <RowGroup title="Crew Member">
        <ListRow
          icon="person"
          iconColor={colors.hvBlue}
          title={person?.fullName ?? 'Unknown'}
          subtitle={person?.role}
        />
      </RowGroup>
      <Section title="Equipment">
        {items.length === 0 ? (
          <Text color="textQuiet" style={{ fontStyle: 'italic' }}>
            No equipment selected
          </Text>
        ) : (
          <RowGroup>
            {items.map(({ icon, label, detail }) => (
              <ListRow key={label} icon={icon} iconColor={colors.hvBlue} title={label} subtitle={detail} />
            ))}
          </RowGroup>
        )}
      </Section>
    </>
  );
}
