import { fetchChartById } from '@/api/charts/chart';
import { ChartMayBeThere, failUnlessThere } from '@/api/charts/createOnce';
import { createFastTrackChart } from '@/api/charts/fastTrack';
import { buildFastTrackChartPayload, namelessPatient } from '@/api/charts/rules/fastTrack';
import { useSending } from '@/components/forms/useSending';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { isBefore } from '@/lib/time/instants';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';

import type { useFastTrackForm } from './useFastTrackForm';

interface Options {
  eventId: string;
  /** The patient was treated earlier, and is charted only now. */
  isMissed: boolean;
  open: () => void;
}

/** Makes a completed chart of what was entered, and opens it in place of the form. */
export function useCreateFastTrack(
  { chartId, form, sent, sentAt, markSent, create: tryToCreate, finish }: ReturnType<typeof useFastTrackForm>,
  { eventId, isMissed, open }: Options,
) {
  const { user } = useAuth();
  const { activeShift } = useShift();
  const { isSending: isCreating, run } = useSending();
  /** The tent of the user's shift only counts if the patient was seen at its event, and after the shift had begun. */
  const tentAt = (seenAt: string) =>
    activeShift?.eventId === eventId && !isBefore(seenAt, activeShift.clockInTime ?? activeShift.startDate)
      ? activeShift.facilityId
      : undefined;

  const send = (providerId: string) =>
    run(
      async () => {
        if (await isThereAsSentBefore()) {
          showAlert(
            'Chart already created',
            'Your first try went through. Later changes are not in the chart: re-open it to add them.',
          );
        } else {
          // The time of the first try stays if the chart must be sent again.
          const triedAt = sentAt ?? serverNow();
          markSent(triedAt);
          const now = form.seenAt || triedAt;
          const creation = { providerId, eventId, treatmentFacility: tentAt(now), now };
          const { chartData, treatments } = buildFastTrackChartPayload(form, creation);
          await tryToCreate(async () => {
            const sending = sendAgainIfLost(() => createFastTrackChart(chartData, treatments, chartId));
            await sending.catch((failure) => failUnlessThere(failure, chartId));
          });
        }
        changed('charts');
      },
      { failureTitle: 'Could not create chart', then: () => finish(open) },
    );

  /**
   * Whether an earlier try created the chart, and the form has changed since. Another try doesn't change a completed chart.
   */
  async function isThereAsSentBefore(): Promise<boolean> {
    if (!sent || JSON.stringify(sent) === JSON.stringify(form)) return false;
    const found = fetchChartById(chartId).catch(() => {
      throw new ChartMayBeThere();
    });
    return (await found) !== null;
  }

  function create() {
    if (!user) return;
    if (isMissed && !form.seenAt) {
      showAlert('When was the patient seen?', 'Select the date and time first.');
    } else if (!form.chiefComplaint) {
      showAlert('Add a complaint', 'Tap what the patient came in for first.');
    } else if (!form.firstName.trim() && !form.lastName.trim()) {
      askFirst('No patient name', `Create as ${namelessPatient(form.classification)}?`, {
        yes: 'Create',
        then: () => send(user.userId),
      });
    } else {
      void send(user.userId);
    }
  }

  return { isCreating, create };
}
