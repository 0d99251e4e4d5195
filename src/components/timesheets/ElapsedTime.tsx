import { useServerNow } from '@/contexts/data/useServerNow';

import { Text, type TextProps } from '../basics/Text';

interface ElapsedTimeProps extends TextProps {
  since: string;
  format: (seconds: number) => string;
}

/** A running clock that draws nothing but itself anew. */
export function ElapsedTime({ since, format, ...looks }: ElapsedTimeProps) {
  const now = useServerNow(since !== '', 1000);
  return (
    <Text {...looks} style={[{ fontVariant: ['tabular-nums'] }, looks.style]}>
      {format(secondsSince(since, now))}
    </Text>
  );
}

/** Never below zero: the phone's clock may be slow. Without a start nothing has passed. */
export function secondsSince(start: string, now: number): number {
  return Math.max(0, Math.floor((now - Date.parse(start)) / 1000)) || 0;
}
