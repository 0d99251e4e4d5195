import { Column, Row } from '../../../components/basics/Box';
import { Text } from '../../../components/basics/Text';
import { Touchable } from '../../../components/basics/Touchable';
import { useColor, type ColorValue } from '../../../components/basics/useColor';
import { inkOn } from '../../../components/dispatch/useStatusInk';
import { colors } from '../../../theme/tokens';

import { GUARDIAN_RELATIONSHIPS } from './guardianRelationships';
import { ConsentLabel } from './ConsentLabel';

interface RelationshipChipsProps {
  value: string;
  onChange: (relationship: string) => void;
  /** Of the chosen one. */
  color: ColorValue;
}

/** What the guardian is to the patient. */
export function RelationshipChips({ value, onChange, color }: RelationshipChipsProps) {
  const chosen = useColor(color);
  return (
    <Column gap="sm" role="radiogroup" aria-label="Relationship to Patient">
      <ConsentLabel text="Relationship to Patient" />
      <Row wrap gap="sm">
        {GUARDIAN_RELATIONSHIPS.map((relationship) => {
          const isChosen = relationship === value;
          return (
            <Touchable
              key={relationship}
              accessibilityRole="radio"
              aria-checked={isChosen}
              onPress={() => onChange(relationship)}
            >
              <Row
                padX="md"
                background={isChosen ? (chosen as ColorValue) : 'surface'}
                border={isChosen ? (chosen as ColorValue) : 'inputBorder'}
                style={{ minHeight: 48, borderRadius: 24 }}
              >
                <Text shrink weight="semiBold" color={isChosen ? inkOn(chosen, colors.white) : 'textPrimary'}>
                  {relationship}
                </Text>
              </Row>
            </Touchable>
          );
        })}
      </Row>
    </Column>
  );
}
