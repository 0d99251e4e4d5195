import { Card } from '@/components/basics/Card';
import { useStore } from '@/lib/state/store';
import { phoneClock } from '@/services/serverClock';

import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';

/** Warns the user that the phone's clock is wrong. The app goes by the server's clock, but people look at their phone's. */
export function WrongClockLine() {
  const { minutesAhead } = useStore(phoneClock);
  if (minutesAhead === 0) return null;
  const minutes = Math.abs(minutesAhead);
  const off = minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
  return (
    <Card isRow aria-live="polite" gap="sm">
      <Icon name="alert-circle" color="alert" />
      <Text shrink weight="semiBold" color="alert">
        {`This phone's clock is ${off} ${minutesAhead > 0 ? 'fast' : 'slow'}. Correct it so you're on time.`}
      </Text>
    </Card>
  );
}
