import { StyleSheet } from 'react-native';

import { useStatusInk, useColor } from '@/components/basics/useColor';

import { Column, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { useIsTight } from '../basics/useTextRoom';

export interface Figure {
  label: string;
  value: number | string;
  /** The color that stands for the figure, if it has one. */
  color?: string;
}

/** A few figures about a week, side by side. */
export function FiguresBar({ figures }: { figures: readonly Figure[] }) {
  const inRow = useIsTight() ? 2 : 4;
  return (
    <Row wrap align="stretch" background="surface" border radius="md" padY="sm">
      {figures.map((figure, index) => (
        <Cell
          key={figure.label}
          {...figure}
          minWidth={inRow === 2 ? '45%' : '22%'}
          hasLine={index % inRow > 0}
        />
      ))}
    </Row>
  );
}

interface CellProps extends Figure {
  minWidth: `${number}%`;
  /** Draws a line between this figure and the one before. */
  hasLine: boolean;
}

function Cell({ label, value, color, minWidth, hasLine }: CellProps) {
  const borderLeftColor = useColor('divider');
  const plain = useColor('textPrimary');
  const ink = useStatusInk(color ?? plain);
  return (
    <Column
      accessible
      align="center"
      padX="xs"
      style={[
        { flexGrow: 1, minWidth },
        hasLine && { borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor },
      ]}
    >
      <Text size="heading" weight="bold" color={ink} align="center">
        {value}
      </Text>
      <Text size="caption" color="textQuiet" align="center">
        {label}
      </Text>
    </Column>
  );
}
