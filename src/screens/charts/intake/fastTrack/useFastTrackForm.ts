import { EMPTY_FAST_TRACK, type FastTrackForm } from '@/api/charts/rules/fastTrack';
import { describePatient } from '@/api/charts/uncharted';
import { randomUuid } from '@/lib/randomUuid';

import { useUncharted, type Beginning, type Uncharted } from '../useUncharted';

interface Entry extends Uncharted {
  form: FastTrackForm;
  /** What was sent when no answer came. */
  sent?: FastTrackForm;
  sentAt?: string;
}

const newEntry = (): Entry => ({
  chartId: randomUuid(),
  startedAt: new Date().toISOString(),
  form: EMPTY_FAST_TRACK,
});

/** A patient on the fast track. */
export function useFastTrackForm(params?: Beginning) {
  const { entry, setEntry, create, finish } = useUncharted<Entry>({
    form: 'fast-track',
    params,
    begin: newEntry,
    hasEntries: ({ form }) => isWorthKeeping(form),
    describe: ({ form }) => describePatient(form),
    restore: (draft) => ({ ...draft, form: { ...EMPTY_FAST_TRACK, ...draft.form } }),
  });
  return {
    chartId: entry.chartId,
    form: entry.form,
    sent: entry.mayBeThere ? entry.sent : undefined,
    sentAt: entry.sentAt,
    change: (changes: Partial<FastTrackForm>) =>
      setEntry((held) => ({ ...held, form: { ...held.form, ...changes } })),
    markSent: (sentAt: string) => setEntry((held) => ({ ...held, sent: held.form, sentAt })),
    create,
    finish,
  };
}

/** Whether there is more than one tap to do again. */
function isWorthKeeping({ classification: _, managerNotified, ...texts }: FastTrackForm): boolean {
  return managerNotified || Object.values(texts).some(({ length }) => length > 0);
}
