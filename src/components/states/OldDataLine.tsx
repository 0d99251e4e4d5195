import { formatDateTime24, formatTime24, sameCalendarDayInTz } from '@/lib/time/time24';
import { useNow } from '@/lib/time/useNow';
import { spacing } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';

interface OldDataLineProps {
  since: Date | null | undefined;
  /** The space around the line, where nothing else separates it from its neighbors. */
  room?: number;
}

/** Says when the shown data was loaded, since it may have changed after that. */
export function OldDataLine({ since, room }: OldDataLineProps) {
  const now = useNow(Boolean(since));
  if (!since) return null;
  const isToday = sameCalendarDayInTz(since, now);
  const time = isToday ? formatTime24(since) : formatDateTime24(since);
  return (
    <Row
      aria-live="polite"
      background="surface"
      center
      gap="sm"
      style={{ margin: room, paddingVertical: 6, paddingHorizontal: spacing.md }}
    >
      <Icon name="cloud-offline-outline" size={16} color="textSecondary" />
      <Text size="label" color="textQuiet">
        {`Not current · as of ${time}`}
      </Text>
    </Row>
  );
}
