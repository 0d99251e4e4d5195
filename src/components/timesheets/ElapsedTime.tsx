import { useServerNow } from '@/contexts/data/useServerNow';

import { Text, type TextProps } from '../basics/Text';

interface ElapsedTimeProps extends TextProps {
  since: string;
  format: (seconds: number) => string;
}

/** A running clock. Each second, only the clock itself is drawn again. */
export function ElapsedTime({ since, format, ...looks }: ElapsedTimeProps) {
  const now = useServerNow(since !== '', 1000);
  return (
    <Text {...looks} style={[{ fontVariant: ['tabular-nums'] }, looks.style]}>
      {format(secondsSince(since, now))}
    </Text>
  );
}

/** The seconds since the start, never below zero. Zero if there is no start. */
export function secondsSince(start: string, now: number): number {
  return Math.max(0, Math.floor((now - Date.parse(start)) / 1000)) || 0;
}
