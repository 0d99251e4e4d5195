import { EMPTY_FAST_TRACK, type FastTrackForm } from '@/api/charts/rules/fastTrack';
import { describePatient } from '@/api/charts/uncharted';
import { randomUuid } from '@/lib/randomUuid';
import { serverNow } from '@/services/serverClock';

import { useUncharted, type Beginning, type Uncharted } from '../useUncharted';

interface Entry extends Uncharted {
  form: FastTrackForm;
  /** The form as it was sent last. */
  sent?: FastTrackForm;
  sentAt?: string;
}

const newEntry = (): Entry => ({
  chartId: randomUuid(),
  startedAt: serverNow(),
  form: EMPTY_FAST_TRACK,
});

/** The short form for a new patient, kept on the phone. */
export function useFastTrackForm(params?: Beginning) {
  const { entry, setEntry, create, finish } = useUncharted<Entry>({
    form: 'fast-track',
    params,
    begin: newEntry,
    hasEntries: ({ form }) => isWorthKeeping(form),
    describe: ({ form }) => describePatient(form),
    restore: (draft, seenAt) => ({
      ...draft,
      form: { ...EMPTY_FAST_TRACK, ...draft.form, seenAt: draft.form.seenAt || seenAt },
    }),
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

/** Whether the form holds more than the patient type, which is only one tap. */
function isWorthKeeping({ classification: _, managerNotified, ...texts }: FastTrackForm): boolean {
  return managerNotified || Object.values(texts).some(({ length }) => length > 0);
}
