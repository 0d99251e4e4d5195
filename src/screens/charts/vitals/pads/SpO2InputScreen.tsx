import { SEVERITY_COLORS } from '@/api/charts/rules/vitalSigns';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { PadRoutes } from '../routes';
import { NumberPad } from './NumberPad';

export function SpO2InputScreen({ route: { params } }: ScreenProps<PadRoutes, 'SpO2Input'>) {
  return (
    <NumberPad
      title="Oxygen Saturation"
      tile="spo2"
      field="_spo2"
      given={{ _spo2: params.value }}
      unit="%"
      isUnitBeside
      scale={{
        min: 70,
        max: 100,
        zones: [
          { flex: 15, color: SEVERITY_COLORS.critical },
          { flex: 5, color: SEVERITY_COLORS.abnormal },
          { flex: 10, color: SEVERITY_COLORS.normal },
        ],
        labels: ['70', '85', '90', '100'],
      }}
    />
  );
}
