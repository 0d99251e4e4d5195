import { useState } from 'react';

import { EMPTY_FAST_TRACK, type FastTrackForm } from '../../../../api/charts/rules/fastTrack';
import { useDraft } from '../../../../components/forms/useDraft';
import { useLeaveGuard } from '../../../../components/forms/useLeaveGuard';
import { randomUuid } from '../../../../lib/randomUuid';
import { formatDateTime24 } from '../../../../lib/time/time24';
import { showAlert } from '../../../../services/alert';

interface Entry {
  /** Of the chart that this becomes: however often it is sent, it stays one. */
  chartId: string;
  startedAt: string;
  form: FastTrackForm;
  /** What was sent when no answer came. */
  sent?: FastTrackForm;
}

const newEntry = (): Entry => ({
  chartId: randomUuid(),
  startedAt: new Date().toISOString(),
  form: EMPTY_FAST_TRACK,
});

/** A patient on the fast track. What was entered stays on the phone until there is a chart of it. */
export function useFastTrackForm(eventId: string) {
  const [entry, setEntry] = useState(newEntry);
  const { form } = entry;
  const hasEntries = isWorthKeeping(form);

  function takeUp(draft: Entry) {
    setEntry({ ...draft, form: { ...EMPTY_FAST_TRACK, ...draft.form } });
    // It must not be taken for the patient who is here now.
    showAlert('Continue this patient?', describe(draft), [
      { text: 'New Patient', style: 'destructive', onPress: () => setEntry(newEntry()) },
      { text: 'Continue' },
    ]);
  }

  const dropDraft = useDraft(`fast-track-${eventId}`, hasEntries ? entry : null, (draft) => {
    if (draft) takeUp(draft);
  });
  const leaveFreely = useLeaveGuard(hasEntries, {
    title: 'Discard this patient?',
    message: 'No chart has been created yet.',
    onDiscard: dropDraft,
  });

  return {
    chartId: entry.chartId,
    form,
    sent: entry.sent,
    change: (changes: Partial<FastTrackForm>) =>
      setEntry((held) => ({ ...held, form: { ...held.form, ...changes } })),
    markSent: () => setEntry((held) => ({ ...held, sent: held.form })),
    /** Leaves for the chart that was made of it. */
    finish(open: () => void) {
      dropDraft();
      leaveFreely(open);
    },
  };
}

/** Whether there is more than one tap to do again. */
function isWorthKeeping({ classification: _, managerNotified, ...texts }: FastTrackForm): boolean {
  return managerNotified || Object.values(texts).some(({ length }) => length > 0);
}

function describe({ form, startedAt }: Entry): string {
  const name = `${form.firstName} ${form.lastName}`.trim() || 'A patient without a name';
  const patient = form.chiefComplaint ? `${name}, ${form.chiefComplaint}` : name;
  return `${patient}. You began at ${formatDateTime24(startedAt)} and no chart was created.`;
}
