import type { ScreenProps } from '@/lib/navigation/routes';

import type { PadRoutes } from '../routes';
import { NumberPad } from './NumberPad';

export function RespInputScreen({ route: { params } }: ScreenProps<PadRoutes, 'RespInput'>) {
  return (
    <NumberPad
      title="Respirations"
      tile="resp"
      field="_respRate"
      given={{ _respRate: params.value, _respQuality: params.quality, _respEffort: params.effort }}
      age={params.age}
      unit="/min"
      choices={[
        { label: 'Quality', field: '_respQuality', options: ['Normal', 'Labored', 'Shallow', 'Absent'] },
        { label: 'Effort', field: '_respEffort', options: ['Normal', 'Increased', 'Decreased'] },
      ]}
    />
  );
}
