import { Icon } from '@/components/basics/Icon';
import type { ScreenProps } from '@/lib/navigation/routes';
import { colors } from '@/theme/tokens';

import type { PadRoutes } from '../routes';
import { NumberPad } from './NumberPad';

export function HRInputScreen({ route: { params } }: ScreenProps<PadRoutes, 'HRInput'>) {
  return (
    <NumberPad
      title="Heart Rate"
      tile="hr"
      field="_heartRate"
      given={{ _heartRate: params.value, _hrRhythm: params.rhythm, _hrQuality: params.quality }}
      age={params.age}
      unit="bpm"
      mark={<Icon name="heart" size={32} color={colors.hvRed} />}
      choices={[
        {
          label: 'Rhythm',
          field: '_hrRhythm',
          options: ['Regular', 'Irregular', 'Bradycardic', 'Tachycardic'],
          displayLabels: ['Regular', 'Irregular', 'Brady', 'Tachy'],
        },
        { label: 'Quality', field: '_hrQuality', options: ['Strong', 'Weak', 'Thready'] },
      ]}
    />
  );
}
