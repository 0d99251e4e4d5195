import type { TransportDetails } from '../../../api/charts/rules/closeOut';
import { Row } from '../../../components/basics/Box';
import { Text } from '../../../components/basics/Text';
import { Touchable } from '../../../components/basics/Touchable';
import { useColor } from '../../../components/basics/useColor';
import { FieldFrame } from '../../../components/fields/FieldFrame';
import { FormField } from '../../../components/fields/FormField';
import { FormColumns } from '../../../components/screen/Columns';

interface TransportFieldsProps {
  details: TransportDetails;
  change: (changes: Partial<TransportDetails>) => void;
}

/** Who takes the patient where. */
export function TransportFields({ details, change }: TransportFieldsProps) {
  return (
    <FormColumns>
      <LevelOfCare value={details.transportLevel} onChoose={(transportLevel) => change({ transportLevel })} />
      <FormField
        label="Transport Agency"
        placeholder="e.g. County EMS"
        value={details.transportAgency}
        onChangeText={(transportAgency) => change({ transportAgency })}
        style={TALL}
      />
      <FormField
        label="Transport Unit"
        placeholder="e.g. Medic 12"
        value={details.transportUnit}
        onChangeText={(transportUnit) => change({ transportUnit })}
        style={TALL}
      />
      <FormField
        label="Destination Hospital"
        placeholder="e.g. Regional Medical Center"
        value={details.destination}
        onChangeText={(destination) => change({ destination })}
        style={TALL}
      />
    </FormColumns>
  );
}

const TALL = { minHeight: 56 };

const LEVELS = ['als', 'bls'];

function LevelOfCare({ value, onChoose }: { value: string; onChoose: (level: string) => void }) {
  const primary = useColor('primary');
  return (
    <FieldFrame label="Level of Care">
      <Row
        role="radiogroup"
        aria-label="Level of Care"
        align="stretch"
        background="inputBackground"
        border="inputBorder"
        radius="sm"
        style={{ overflow: 'hidden' }}
      >
        {LEVELS.map((level) => {
          const isChosen = level === value;
          return (
            <Touchable
              key={level}
              accessibilityRole="radio"
              aria-checked={isChosen}
              onPress={() => onChoose(level)}
              style={[{ flex: 1, minHeight: 54 }, isChosen && { backgroundColor: primary }]}
            >
              <Text
                size="heading"
                weight="semiBold"
                align="center"
                color={isChosen ? 'primaryContrast' : 'textPrimary'}
              >
                {level.toUpperCase()}
              </Text>
            </Touchable>
          );
        })}
      </Row>
    </FieldFrame>
  );
}
