import { formatTime24 } from '@/lib/time/time24';
import { useNow } from '@/lib/time/useNow';

import { Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';

import type { ThreadParticipant } from './types';

/** What time it is where somebody is. */
export function TimezoneDisplay({ participant }: { participant: ThreadParticipant }) {
  const { name, timezone } = participant;
  return timezone ? <LocalTime name={name} timezone={timezone} /> : null;
}

function LocalTime({ name, timezone }: { name: string; timezone: string }) {
  const time = formatTimeForTimezone(useNow(), timezone);
  if (!time) return null;
  return (
    <Row gap={6} justify="center">
      <Icon name="time-outline" size={14} color="textMuted" />
      <Text size="note" color="textMuted">
        {`It's ${time} for ${name}`}
      </Text>
    </Row>
  );
}

/** Empty for a zone that doesn't exist. */
function formatTimeForTimezone(now: number, timezone: string): string {
  try {
    return formatTime24(now, timezone);
  } catch {
    return '';
  }
}
