/*
 * Shows the yes/no facts of a chart and saves each changed one to its own column. Four values pass
 * through `useChartColumn`, which returns the value to show and a function that saves a new one,
 * so a tap shows at once and the stored value comes back if the save fails. Two of them are
 * answered in a `YesNoRow`, the other two are switches drawn by `Flag`. The minor flag comes
 * straight from the chart without a handler, so it is only displayed here.
 */
import { View } from 'react-native';

import type { NativeChart } from '@/api/charts/chart';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import type { ColorValue } from '@/components/basics/useColor';
import { YesNoRow } from '@/components/charts/YesNoRow';
import { SwitchTrack } from '@/components/fields/Switch';
import { colors } from '@/theme/tokens';

import { DrugsOnBoard } from './DrugsOnBoard';
import { useChartColumn } from './useChartColumn';
import { useIsLocked } from './useIsLocked';
import { RecordCard } from './RecordCard';

const MINOR_COLOR = '#f59e0b';
const DIMMED = 0.5;
/**
 * Without `as const` both values would widen to `string` and no longer count as the exact names
 * that the text props take.
 */
const FLAG_TEXT = { size: 'action', weight: 'regular' } as const;

export function ClinicalFlagsCard({ chart }: { chart: NativeChart }) {
  const isLocked = useIsLocked();
  const [isAlert, setAlert] = useChartColumn('is_alert', chart.isAlert, 'Could not save "Alert & Oriented"');
  const [hasCapacity, setCapacity] = useChartColumn(
    'decisional_capacity_bool',
    chart.decisionalCapacityBool,
    'Could not save "Decisional Capacity"',
  );
  const [hasAlcohol, setAlcohol] = useChartColumn(
    'alcohol_involved',
    chart.alcoholInvolved,
    'Could not save "Alcohol involved"',
  );
  // The drug list below hangs on this shown value, not on the stored one. It appears as soon as
  // the switch goes on and leaves again if that save fails. Switching off hides the list, but this
  // card writes nothing to `drug_names`.
  const [hasDrugs, setDrugs] = useChartColumn(
    'drugs_on_board',
    chart.drugsOnBoard,
    'Could not save "Drugs on board"',
  );
  return (
    <RecordCard title="Clinical Flags">
      <Column gap="sm">
        <YesNoRow
          label="Alert & Oriented"
          {...FLAG_TEXT}
          value={isAlert}
          disabled={isLocked}
          onAnswer={setAlert}
        />
        <YesNoRow
          label="Decisional Capacity"
          {...FLAG_TEXT}
          value={hasCapacity}
          disabled={isLocked}
          onAnswer={setCapacity}
        />
      </Column>
      <Flag label="Alcohol involved" value={hasAlcohol} disabled={isLocked} onChange={setAlcohol} />
      <Flag label="Drugs on board" value={hasDrugs} disabled={isLocked} onChange={setDrugs} />
      {hasDrugs && <DrugsOnBoard chart={chart} />}
      <Flag label="Minor patient" value={chart.minor} color={MINOR_COLOR} disabled={isLocked} />
    </RecordCard>
  );
}

interface FlagProps {
  label: string;
  value: boolean;
  color?: ColorValue;
  disabled: boolean;
  /** Left out if the flag can't be changed here. */
  onChange?: (value: boolean) => void;
}

/**
 * Two reasons block a tap, but only one dims. With `disabled` the switch fades while its label
 * stays at full strength. Without `onChange` the tap does nothing and the switch looks normal, as
 * with the minor flag on an unlocked chart. A tap sends the opposite of the shown value, so true
 * becomes false.
 */
function Flag({ label, value, color = colors.hvRed, disabled, onChange }: FlagProps) {
  return (
    <Touchable
      accessibilityLabel={label}
      accessibilityRole="switch"
      aria-checked={value}
      disabled={disabled || !onChange}
      disabledOpacity={1}
      onPress={() => onChange?.(!value)}
      style={{ minHeight: 56 }}
    >
      <Row gap="md" justify="between">
        <Text shrink {...FLAG_TEXT}>
          {label}
        </Text>
        <View style={disabled && { opacity: DIMMED }}>
          <SwitchTrack on={value} color={color} />
        </View>
      </Row>
    </Touchable>
  );
}
