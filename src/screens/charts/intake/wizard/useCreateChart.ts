import type { ChartIntake } from '@/api/charts/chart';
import { createChartOnce } from '@/api/charts/createOnce';
import { generateUnknownPseudonym } from '@/api/charts/eventCharts';
import {
  descriptorOf,
  toBlankIntake,
  toChartIntake,
  type IntakeWizardData,
} from '@/api/charts/rules/intakeForm';
import { useSending } from '@/components/forms/useSending';
import { sendUnknownPhoto } from '@/contexts/charts/photos';
import { useAuth } from '@/contexts/session/AuthProvider';
import { askFirst } from '@/services/ask';
import { changed } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';

import type { useIntakeForm } from './useIntakeForm';

/** Makes a chart of what was entered, and opens it in place of the wizard. */
export function useCreateChart(
  form: ReturnType<typeof useIntakeForm>,
  eventId: string,
  open: (chartId: string) => void,
) {
  const { user } = useAuth();
  const { isSending: isCreating, run } = useSending();
  const { chartId, data, tried } = form;

  const create = (makeIntake: (by: { userId: string; now: string }) => Promise<ChartIntake>) =>
    run(
      async () => {
        if (!user) return false;
        // The time of the first try stays if the chart must be sent again.
        const now = tried[0]?.intake_time ?? serverNow();
        const intake = await makeIntake({ userId: user.userId, now });
        form.markTried(intake);
        await form.create(() => createChartOnce(intake, chartId, tried));
        changed('charts');
        if (form.photoFile && 'unknown_pseudonym' in intake) sendUnknownPhoto(chartId, form.photoFile);
      },
      {
        failureTitle: 'Chart Creation Failed',
        failureMessage: 'An unexpected error occurred. Please try again.',
        then: () => form.finish(() => open(chartId)),
      },
    );

  const createChart = () =>
    create(async (by) =>
      toChartIntake(data, { eventId, ...by, pseudonym: await pseudonymFor(data, eventId, tried.at(-1)) }),
    );

  function skipTriage() {
    if (!eventId) return;
    askFirst(
      'Skip triage?',
      'Create a blank chart now and open it immediately? You can finish intake from the chart.',
      {
        yes: 'Continue',
        isDestructive: true,
        then: () => create(async (by) => toBlankIntake(data, { eventId, ...by })),
      },
    );
  }

  return { isCreating, createChart, skipTriage };
}

/** The pseudonym of the last try stays as long as it fits, since the patient may be known by it already. */
async function pseudonymFor(
  data: IntakeWizardData,
  eventId: string,
  sent: ChartIntake | undefined,
): Promise<string | undefined> {
  if (!data.noId || !eventId) return undefined;
  const descriptor = descriptorOf(data);
  const given = sent?.unknown_pseudonym;
  if (given?.startsWith(`${descriptor.split(' ')[0]} `)) return given;
  return generateUnknownPseudonym(eventId, descriptor);
}
