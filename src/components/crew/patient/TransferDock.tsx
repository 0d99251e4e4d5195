/*
 * Holds the two controls through which a crew gets a transfer code: the button that asks for it,
 * and the choice of sex that a patient without a chart needs first. Both keep no state and report
 * each press to the caller, which decides which of them shows and creates the chart.
 */
import { colors, radii, spacing } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';

import { GENDERS } from './patientForm';

/**
 * While busy, the button takes no presses, so a second tap can't ask for another code. The label
 * doubles as the accessibility label, so screen readers hear the change to "Creating..." too.
 */
export function ShowCodeButton({ isBusy, onPress }: { isBusy: boolean; onPress: () => void }) {
  const label = isBusy ? 'Creating...' : 'Show QR';
  return (
    <Touchable
      accessibilityLabel={label}
      aria-busy={isBusy}
      disabled={isBusy}
      onPress={onPress}
      style={{
        flexGrow: 1,
        minHeight: 64,
        borderRadius: radii.md,
        padding: spacing.sm,
        backgroundColor: colors.hvRed,
      }}
    >
      <Row gap="sm" justify="center">
        <Icon name="qr-code" size={24} color={colors.white} />
        <Text shrink size="title" weight="bold" align="center" color={colors.white}>
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}

interface SexChoiceProps {
  /**
   * The buttons don't wait for this promise or catch its rejection, so the handler has to deal
   * with its own failures.
   */
  onChoose: (sex: string) => Promise<void>;
  onCancel: () => void;
}

/** Asks for the patient's sex. A patient without a chart needs nothing else to get a transfer code. */
export function SexChoice({ onChoose, onCancel }: SexChoiceProps) {
  // Each button asks for 45% of the row and may grow, so two fit side by side and a third wraps.
  return (
    <Column background="surface" border>
      <Column pad="md" gap="sm" maxWidth={FRAME_WIDTHS.text}>
        <Text size="action" weight="semiBold" align="center">
          Select patient sex to generate transfer
        </Text>
        <Text align="center" color="textSecondary" maxFontSizeMultiplier={1.3}>
          From another tent? No code needed: the chart is in the Patient List.
        </Text>
        <Row wrap gap="sm" align="stretch">
          {GENDERS.map((sex) => (
            <Column key={sex} style={{ flexGrow: 1, flexBasis: '45%' }}>
              <Button kind="secondary" label={sex} onPress={() => void onChoose(sex)} />
            </Column>
          ))}
        </Row>
        <Button kind="plain" label="Cancel" onPress={onCancel} />
      </Column>
    </Column>
  );
}
