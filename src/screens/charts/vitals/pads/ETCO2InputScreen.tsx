import type { ScreenProps } from '@/lib/navigation/routes';

import type { PadRoutes } from '../routes';
import { NumberPad } from './NumberPad';

export function ETCO2InputScreen({ route: { params } }: ScreenProps<PadRoutes, 'ETCO2Input'>) {
  return (
    <NumberPad
      title="End-Tidal CO₂"
      tile="etco2"
      field="_etco2"
      given={{ _etco2: params.value }}
      unit="mmHg"
    />
  );
}
