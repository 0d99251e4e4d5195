/*
 * Renders a multiple-choice group of chips for the people notified, with the calling form
 * supplying the options and the entry holding the picks.
 */
import { withParty, type PARTIES } from '@/api/charts/rules/closeOut';
import { Row } from '@/components/basics/Box';
import { ChoiceChip } from '@/components/fields/ChipSelect';
import { FieldFrame } from '@/components/fields/FieldFrame';

import type { DispositionFormProps } from './formProps';

interface PartiesNotifiedProps extends Pick<DispositionFormProps, 'entry' | 'change'> {
  /**
   * Any one of the lists held in PARTIES, so a new list added there is accepted here without
   * editing this type.
   */
  parties: (typeof PARTIES)[keyof typeof PARTIES];
}

/**
 * Each press passes the current picks and the pressed key to withParty, and its result replaces
 * the whole partiesNotified list.
 */
export function PartiesNotified({ parties, entry: { partiesNotified }, change }: PartiesNotifiedProps) {
  return (
    <FieldFrame label="Parties Notified">
      <Row wrap gap="sm" role="group" aria-label="Parties Notified">
        {parties.map(({ key, label }) => (
          <ChoiceChip
            key={key}
            isOneOfMany
            label={label}
            color="primary"
            isChosen={partiesNotified.includes(key)}
            onPress={() => change({ partiesNotified: withParty(partiesNotified, key) })}
          />
        ))}
      </Row>
    </FieldFrame>
  );
}
