import { colors } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';
import { Segments } from './Segments';

interface SegmentedControlProps {
  label: string;
  /** The options, as they are passed to `onChange`. */
  options: readonly string[];
  /** Shown in place of the options, in their order. */
  displayLabels?: readonly string[];
  value: string;
  /** Called with '' when the chosen option is tapped again. */
  onChange: (option: string) => void;
}

/** A choice among a few short texts that can be withdrawn. */
export function SegmentedControl({
  label,
  options,
  displayLabels = options,
  value,
  onChange,
}: SegmentedControlProps) {
  return (
    <Column gap="sm">
      <Text size="tiny" color="textQuiet" capitals>
        {label}
      </Text>
      <Segments
        isTinted
        size="small"
        color={colors.hvBlue}
        label={label}
        options={options.map((key, index) => ({ key, label: displayLabels[index]! }))}
        value={value}
        onChange={(option) => onChange(option === value ? '' : option)}
      />
    </Column>
  );
}
