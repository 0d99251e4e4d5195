import type { AdminTimesheet } from '@/api/timesheets/adminTimesheets';
import { formatTimer } from '@/api/timesheets/duration';
import { useServerNow } from '@/contexts/data/useServerNow';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import { TextRoom } from '../basics/TextRoom';
import { Touchable } from '../basics/Touchable';
import { adminIconOf, adminTitleOf } from './adminLooks';
import { ElapsedTime, secondsSince } from './ElapsedTime';

interface AdminTimesheetBannerProps {
  entry: AdminTimesheet;
  onPress: () => void;
  marginTop?: number;
}

/** The office work that is running, and for how long. */
export function AdminTimesheetBanner({ entry, onPress, marginTop = 8 }: AdminTimesheetBannerProps) {
  const since = entry.actualTimeStart || entry.timeStart;
  const title = adminTitleOf(entry);
  // The time for screen readers changes only once a minute.
  const elapsed = formatTimer(secondsSince(since, useServerNow(since !== '')));
  return (
    <Touchable
      accessibilityLabel={`Active admin timesheet: ${title}, ${elapsed} elapsed. Tap to manage.`}
      onPress={onPress}
      style={{ marginTop }}
    >
      <Row wrap gap="sm" padX={12} padY="sm" background="card" border radius="md" style={{ minHeight: 56 }}>
        <IconDisc icon={adminIconOf(entry)} color={colors.hvRed} size={36} />
        <TextRoom least={100}>
          <Text weight="semiBold" numberOfLines={2}>
            {title}
          </Text>
          <Text size="tiny" weight="semiBold" color="textQuiet">
            ADMIN TIMESHEET
          </Text>
        </TextRoom>
        <Row gap="xs" padX={10} padY="xs" background={tint(colors.hvRed, '18')} radius="lg">
          <Icon name="timer-outline" size={16} color={colors.hvRed} />
          <ElapsedTime since={since} format={formatTimer} weight="semiBold" color={colors.hvRed} />
        </Row>
      </Row>
    </Touchable>
  );
}
