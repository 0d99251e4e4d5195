import { StackActions, useNavigation } from '@react-navigation/native';

import type { ShiftActivityRow } from '@/api/scheduling/shifts/history';
import { useAppSettings } from '@/theme/AppSettings';
import { ICON_CONTRAST, readableInk } from '@/theme/ink';

import { Column, Disc, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

import { describeRow, formatRelativeTime, type ActivityDescription } from './shiftActivity';

interface ActivityRowProps {
  row: ShiftActivityRow;
  now?: number;
}

export function ActivityRow({ row, now }: ActivityRowProps) {
  const { theme } = useAppSettings();
  const description = describeRow(row);
  const ink = readableInk(description.iconFg, [theme.background, theme.surface, theme.card], ICON_CONTRAST);
  return (
    <Row gap={12} align="start" padY="xs">
      <Disc size={32} style={{ backgroundColor: description.iconBg }}>
        <Icon name={description.icon} size={18} color={ink as `#${string}`} />
      </Disc>
      <Column fill gap={2}>
        <Row gap="sm" align="start">
          <Text fill weight="semiBold">
            {description.title}
          </Text>
          <Text size="note" color="textQuiet">
            {formatRelativeTime(row.at, now)}
          </Text>
        </Row>
        <Text size="note" color="textQuiet" numberOfLines={3}>
          {metaOf(row, description)}
        </Text>
        <Conflict {...description} />
      </Column>
    </Row>
  );
}

/** Such as "Sofia Reyes · Scheduler · fields: provider, status". */
function metaOf(row: ShiftActivityRow, { changedKeys, location }: ActivityDescription): string {
  return [
    [row.actorDisplayName || 'system', row.actorRole].filter(Boolean).join(' · '),
    changedKeys.length > 0 && `fields: ${changedKeys.join(', ')}`,
    location,
  ]
    .filter(Boolean)
    .join('  ·  ');
}

/** Names the other shift to which the bidder was assigned, and leads to it. */
function Conflict({ conflictShiftId, conflictLabel }: ActivityDescription) {
  const navigation = useNavigation();
  if (!conflictLabel) return null;
  const text = (
    <Text size="note" color="textQuiet">
      {'Assigned to '}
      <Text size="note" weight="bold" color={conflictShiftId ? 'primary' : 'textPrimary'}>
        {conflictLabel}
      </Text>
    </Text>
  );
  if (!conflictShiftId) return text;
  return (
    <Touchable
      accessibilityRole="link"
      onPress={() => navigation.dispatch(StackActions.push('AdminShiftDetail', { shiftId: conflictShiftId }))}
    >
      {text}
    </Touchable>
  );
}
