import { useNavigation, useRoute, type RouteProp } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';

import { timeOfNewCare } from '@/api/charts/rules/momentOfCare';
import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';
import type { Vital } from '@/api/charts/vitals';
import { useChart } from '@/contexts/charts/ChartProvider';
import { laidOver } from '@/lib/changedFields';
import { serverTime } from '@/services/serverClock';

import type { VitalRoutes } from './routes';
import { completeTexts, isSameSet, textsOf } from './vitalTexts';

export interface VitalsDraft {
  recordedAt: string;
  texts: VitalFormParams;
  /** The set of vital signs that is corrected. */
  existingId?: string;
  /** The corrected set as it was when the user began to correct it. */
  before?: Pick<VitalsDraft, 'recordedAt' | 'texts'>;
}

/** The set of vital signs in the form. Its values are the screen's route parameters, where the pads put them. */
export function useVitalsEntry(existing: Vital | undefined) {
  const record = useChart();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<VitalRoutes, 'AddVital'>>();
  const [startedAt] = useState(() => existing?.recordedAt ?? timeOfNewCare(record, serverTime()));
  const [recordedAt, setRecordedAt] = useState(startedAt);
  const [before] = useState(() => completeTexts(existing ? textsOf(existing) : {}));
  const began = { recordedAt: startedAt, texts: before };
  const texts = completeTexts({ ...before, ...params });

  const setTexts = (values: VitalFormParams) => navigation.setParams(completeTexts(values));
  const begin = useEffectEvent(() => {
    if (existing && params._systolic === undefined && params._heartRate === undefined) setTexts(before);
  });
  useEffect(() => begin(), []);

  return {
    draft: {
      recordedAt,
      texts,
      existingId: existing?.id,
      before: existing && began,
    } satisfies VitalsDraft,
    hasChanges: recordedAt !== startedAt || !isSameSet(texts, before),
    setRecordedAt,
    /** Shows a draft, which doesn't undo what a colleague has corrected since. */
    show({ before: old = began, ...draft }: VitalsDraft) {
      setRecordedAt(draft.recordedAt === old.recordedAt ? startedAt : draft.recordedAt);
      setTexts(laidOver(before, old.texts, draft.texts));
    },
    startOver() {
      setRecordedAt(startedAt);
      setTexts(before);
    },
  };
}
