import { setShowCallNumber } from '@/contexts/crew/callNumber';

import { AlertFlash } from './AlertFlash';
import { useRaised } from './useRaised';

export const INCIDENT_LOOK = { color: '#C22026', badge: 'INCIDENT ASSIGNED' } as const;

/** A call by its number alone. */
export function CallNumberAlert() {
  const { raised, end } = useRaised(setShowCallNumber);
  return (
    raised && (
      <AlertFlash
        key={raised.count}
        {...INCIDENT_LOOK}
        title={`#${raised.content}`}
        lines={[]}
        tag="[MDT Alert]"
        onEnd={end}
      />
    )
  );
}
