/*
 * Offers the fixed list of guardian relationships as chips that act as one radio group. The parent
 * owns the choice: a press reports the relationship's text, and the chip fills once that text
 * comes back as `value`.
 */
import { Column, Row } from '@/components/basics/Box';
import type { ColorValue } from '@/components/basics/useColor';
import { ChoiceChip } from '@/components/fields/ChipSelect';

import { GUARDIAN_RELATIONSHIPS } from './guardianRelationships';
import { ConsentLabel } from './ConsentLabel';

interface RelationshipChipsProps {
  /**
   * Compared exactly with the listed texts, so a value that isn't among them leaves every chip
   * unchosen.
   */
  value: string;
  onChange: (relationship: string) => void;
  /** The color of the chosen relationship. */
  color: ColorValue;
}

/** What the guardian is to the patient. */
export function RelationshipChips({ value, onChange, color }: RelationshipChipsProps) {
  return (
    <Column gap="sm" role="radiogroup" aria-label="Relationship to Patient">
      <ConsentLabel text="Relationship to Patient" />
      <Row wrap gap="sm">
        {GUARDIAN_RELATIONSHIPS.map((relationship) => (
          <ChoiceChip
            key={relationship}
            isFilled
            label={relationship}
            color={color}
            isChosen={relationship === value}
            onPress={() => onChange(relationship)}
          />
        ))}
      </Row>
    </Column>
  );
}
