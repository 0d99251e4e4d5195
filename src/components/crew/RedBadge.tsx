/*
 * Draws a short label in bold on a small rounded patch, red unless the caller picks another color.
 * The ink is worked out from that background, with white passed along.
 */
import { colors, radii } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { inkOn } from '../dispatch/useStatusInk';

interface RedBadgeProps {
  label: string;
  color?: `#${string}`;
}

/** A call's number or priority. */
export function RedBadge({ label, color = colors.hvRed }: RedBadgeProps) {
  return (
    <Row padX={8} padY={2} background={color} style={{ borderRadius: radii.sm }}>
      <Text size="note" weight="bold" color={inkOn(color, colors.white)}>
        {label}
      </Text>
    </Row>
  );
}
