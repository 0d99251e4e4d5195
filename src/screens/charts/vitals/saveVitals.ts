import type { NativeChart } from '@/api/charts/chart';
import type { Vital } from '@/api/charts/vitals';
import type { AuthUser } from '@/api/session/authUser';
import type { VitalsEntry } from '@/contexts/charts/unsentEntry';
import { changedFields } from '@/lib/changedFields';

import type { VitalsDraft } from './useVitalsEntry';
import { fieldsOf, textsOf } from './vitalTexts';

/** A new set of vital signs under this id, or the changes of a stored one. Whoever records it joins the care team. */
export function vitalsEntry(
  vital: Vital | string,
  { texts, recordedAt }: VitalsDraft,
  chart: NativeChart,
  user: AuthUser | null,
): VitalsEntry {
  const isCorrection = typeof vital !== 'string';
  const fields = fieldsOf(texts, recordedAt);
  const team = user?.userId && !chart.patientCareTeam.includes(user.userId) ? [user.userId] : [];
  return {
    kind: 'vitals',
    id: isCorrection ? vital.id : vital,
    chartId: chart.id,
    writer: user?.chatUserId ?? null,
    steps: [
      isCorrection
        ? {
            act: 'correct',
            fields: changedFields(fieldsOf(textsOf(vital), vital.recordedAt), fields),
            was: vital,
            team,
          }
        : { act: 'create', fields, team },
    ],
  };
}
