import { Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';

interface StepperProps {
  label: string;
  /** How the value is written. */
  display: string;
  value: number;
  min: number;
  max: number;
  disabled?: boolean;
  /** What the buttons are called to screen readers, where the label doesn't say it well. */
  lessLabel?: string;
  moreLabel?: string;
  onChange: (value: number) => void;
}

/** A small number, changed by one at a time. */
export function Stepper({
  label,
  display,
  value,
  min,
  max,
  disabled = false,
  lessLabel = `${label}: less`,
  moreLabel = `${label}: more`,
  onChange,
}: StepperProps) {
  return (
    <Row wrap justify="between" gap="sm" style={{ minHeight: 48 }}>
      <Text shrink weight="medium">
        {label}
      </Text>
      <Row gap="xs">
        <IconButton
          icon="remove-circle-outline"
          label={lessLabel}
          disabled={disabled || value <= min}
          onPress={() => onChange(value - 1)}
        />
        <Text aria-live="polite" align="center" weight="semiBold" style={{ minWidth: 84 }}>
          {display}
        </Text>
        <IconButton
          icon="add-circle-outline"
          label={moreLabel}
          disabled={disabled || value >= max}
          onPress={() => onChange(value + 1)}
        />
      </Row>
    </Row>
  );
}
