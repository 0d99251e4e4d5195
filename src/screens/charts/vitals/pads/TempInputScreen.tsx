import { HYPOTHERMIC_COLOR, SEVERITY_COLORS } from '@/api/charts/rules/vitalSigns';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { PadRoutes } from '../routes';
import { NumberPad } from './NumberPad';

export function TempInputScreen({ route: { params } }: ScreenProps<PadRoutes, 'TempInput'>) {
  return (
    <NumberPad
      title="Temperature"
      tile="temp"
      field="_temperature"
      given={{ _temperature: params.value }}
      unit="°F"
      isUnitBeside
      decimal
      scale={{
        min: 95,
        max: 110,
        zones: [
          { flex: 1.8, color: HYPOTHERMIC_COLOR },
          { flex: 2.7, color: SEVERITY_COLORS.normal },
          { flex: 1.8, color: SEVERITY_COLORS.abnormal },
          { flex: 8.7, color: SEVERITY_COLORS.critical },
        ],
        labels: ['95°', '96.8°', '99.5°', '101.3°', '110°'],
        snapToInt: false,
      }}
    />
  );
}
