import { SEVERITY_COLORS } from '@/api/charts/rules/vitalSigns';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { PadRoutes } from '../routes';
import { BloodDropIcon } from '../vitalIcons';
import { NumberPad } from './NumberPad';

export function BGLInputScreen({ route: { params } }: ScreenProps<PadRoutes, 'BGLInput'>) {
  return (
    <NumberPad
      title="Blood Glucose"
      tile="bgl"
      field="_bloodGlucose"
      given={{ _bloodGlucose: params.value }}
      unit="mg/dL"
      mark={<BloodDropIcon size={34} />}
      scale={{
        min: 20,
        max: 600,
        zones: [
          { flex: 50, color: SEVERITY_COLORS.critical },
          { flex: 50, color: SEVERITY_COLORS.normal },
          { flex: 80, color: SEVERITY_COLORS.abnormal },
          { flex: 400, color: SEVERITY_COLORS.critical },
        ],
        labels: ['20', '70', '120', '200', '600'],
        loHi: true,
      }}
    />
  );
}
