import { Card } from '@/components/basics/Card';
import { useStore } from '@/lib/state/store';
import { phoneClock } from '@/services/serverClock';

import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';

/** By the phone's clock the app decides what is due: whoever has a wrong one would look for the check-in in vain. */
export function WrongClockLine() {
  const { minutesAhead } = useStore(phoneClock);
  if (minutesAhead === 0) return null;
  const minutes = Math.abs(minutesAhead);
  const off = minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
  return (
    <Card isRow aria-live="polite" gap="sm">
      <Icon name="alert-circle" color="alert" />
      <Text shrink weight="semiBold" color="alert">
        {`This phone's clock is ${off} ${minutesAhead > 0 ? 'fast' : 'slow'}. Set it right, or your shifts show the wrong actions.`}
      </Text>
    </Card>
  );
}
