/*
 * Sets two labelled times side by side with an arrow between them. The arrow's column grows to
 * take the free space, which pushes the times to the edges.
 */
import type { CardTime } from '@/api/shifts/cardFacts';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';

/** The two times on a shift's card, such as its start and its end. */
export function ShiftTimes({ first, last }: { first: CardTime; last: CardTime }) {
  return (
    <Row wrap gap="sm">
      <Time {...first} />
      <Column align="center" style={{ flexGrow: 1 }}>
        <Icon name="arrow-forward" color="textQuiet" />
      </Column>
      <Time {...last} align="right" />
    </Row>
  );
}

/**
 * The automatic left margin keeps the second time at the right edge even when the row wraps and it
 * stands alone on its line.
 */
function Time({ label, value, note, align }: CardTime & { align?: 'right' }) {
  return (
    <Column style={[{ flexShrink: 1 }, align && { marginLeft: 'auto' }]}>
      <Text size="note" weight="medium" color="textQuiet" align={align}>
        {label}
      </Text>
      <Text size="hero" weight="bold" align={align}>
        {value}
      </Text>
      {note ? (
        <Text size="label" color="textSecondary" align={align}>
          {note}
        </Text>
      ) : null}
    </Column>
  );
}
