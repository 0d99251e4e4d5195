import { colors } from '@/theme/tokens';
import { Row } from '@/components/basics/Box';
import { AnswerButton } from '@/components/basics/AnswerButton';

interface ShiftInterestButtonsProps {
  onPick: (choice: 'interested') => void;
  onRequestDecline: () => void;
  disabled?: boolean;
  /** Makes the buttons smaller, for a small card. */
  compact?: boolean;
  /** Tells screen readers which shift the answers are for. */
  shiftName?: string;
}

/** The two answers to an open shift. */
export function ShiftInterestButtons({
  onPick,
  onRequestDecline,
  disabled,
  compact = false,
  shiftName,
}: ShiftInterestButtonsProps) {
  const shared = { disabled, compact };
  const named = (label: string) => (shiftName ? `${label}: ${shiftName}` : label);
  return (
    <Row wrap align="stretch" gap="sm">
      <AnswerButton
        {...shared}
        label="Interested"
        accessibilityLabel={named('Interested')}
        icon="hand-right"
        ink={colors.white}
        fill={colors.hvRed}
        onPress={() => onPick('interested')}
      />
      <AnswerButton
        {...shared}
        label="Not Interested"
        accessibilityLabel={named('Not Interested')}
        ink="textQuiet"
        line="textMuted"
        onPress={onRequestDecline}
      />
    </Row>
  );
}
