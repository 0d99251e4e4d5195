import { StyleSheet } from 'react-native';

import { formatDuration } from '../../../api/timesheets/duration';
import { Column, Row } from '../../../components/basics/Box';
import { Text } from '../../../components/basics/Text';
import { useColor, type ColorValue } from '../../../components/basics/useColor';
import { useMarkInk } from '../../../components/timesheets/Mark';
import { APPROVED_COLOR, PENDING_COLOR } from '../../../components/timesheets/statusLooks';

interface KpiBarProps {
  pending: number;
  approved: number;
  providers: number;
  totalSeconds: number;
}

/** How much of the week is still to be reviewed. */
export function KpiBar({ pending, approved, providers, totalSeconds }: KpiBarProps) {
  return (
    <Row wrap align="stretch" background="surface" border radius="md" padY="sm">
      <Figure label="Pending" value={pending} color={useMarkInk(PENDING_COLOR)} />
      <Figure label="Approved" value={approved} color={useMarkInk(APPROVED_COLOR)} hasLine />
      <Figure label="Providers" value={providers} hasLine />
      <Figure label="Hours" value={formatDuration(totalSeconds)} hasLine />
    </Row>
  );
}

interface FigureProps {
  label: string;
  value: number | string;
  color?: ColorValue;
  hasLine?: boolean;
}

function Figure({ label, value, color = 'textPrimary', hasLine }: FigureProps) {
  const borderLeftColor = useColor('divider');
  return (
    <Column
      accessible
      align="center"
      padX="xs"
      style={[
        { flexGrow: 1, minWidth: '25%' },
        hasLine && { borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor },
      ]}
    >
      <Text size="heading" weight="bold" color={color} align="center">
        {value}
      </Text>
      <Text size="caption" color="textQuiet" align="center">
        {label}
      </Text>
    </Column>
  );
}
