/*
 * Lays out what can be done about a shift as a row of cells that wrap onto further lines.
 * ShiftAction draws a cell that can be pressed and ShiftMark one that can't; both build on Cell,
 * so either can stand in the other's place without upsetting the row.
 */
import type { ReactNode } from 'react';
import { useWindowDimensions } from 'react-native';

import { Spinner } from '@/components/basics/Spinner';
import { tint } from '@/theme/tint';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';

const HEIGHT = 76;
const MIN_WIDTH = 100;

/** The actions on a shift, with lines between them. They stand side by side where they fit. */
export function ShiftActionRow({ children }: { children: ReactNode }) {
  // The lines are the row's own background showing through the gaps of 1 and the padding above.
  // This works because Cell paints itself with the surface colour; a cell without a background
  // would look like one solid block of divider.
  return (
    <Row wrap align="stretch" background="divider" style={{ gap: 1, paddingTop: 1 }}>
      {children}
    </Row>
  );
}

interface MarkProps {
  icon: IconName;
  label: string;
  color: ColorValue;
}

/** Takes the place of an action that is already done. */
export function ShiftMark({ icon, label, color }: MarkProps) {
  return (
    <Cell>
      <Icon name={icon} size={26} color={color} />
      <Text size="label" weight="bold" align="center" color={color}>
        {label}
      </Text>
    </Cell>
  );
}

interface ActionProps extends MarkProps {
  onPress: () => void;
  disabled?: boolean;
  /** Shows a spinner in the icon's place. */
  busy?: boolean;
  /** The action should be done soon. */
  isUrgent?: boolean;
}

/**
 * While busy, the action is also disabled, so a second tap can't send it twice. The spinner is as
 * high as the icon, 26, which keeps the label from jumping.
 */
export function ShiftAction({ icon, label, color, onPress, disabled, busy, isUrgent }: ActionProps) {
  const shade = tint(useColor(color), '1A');
  return (
    <Cell>
      <Touchable
        accessibilityLabel={label}
        aria-busy={busy}
        disabled={disabled || busy}
        onPress={onPress}
        style={[
          { flexGrow: 1, alignSelf: 'stretch', alignItems: 'center', gap: spacing.xs, padding: spacing.sm },
          isUrgent && { backgroundColor: shade },
        ]}
      >
        {busy ? (
          <Spinner color={color} style={{ height: 26 }} />
        ) : (
          <Icon name={icon} size={26} color={color} />
        )}
        <Text size="label" weight="bold" align="center" color={isUrgent ? color : 'textSecondary'}>
          {label}
        </Text>
      </Touchable>
    </Cell>
  );
}

/**
 * The width at which cells wrap grows with the user's font size but never drops below 100: a scale
 * of 1.5 gives 150, a scale of 0.8 still 100.
 */
function Cell({ children }: { children: ReactNode }) {
  const { fontScale } = useWindowDimensions();
  return (
    <Column
      center
      gap="xs"
      background="surface"
      style={{ minHeight: HEIGHT, flexGrow: 1, flexBasis: MIN_WIDTH * Math.max(1, fontScale) }}
    >
      {children}
    </Column>
  );
}
