import { useRef, useState } from 'react';

import type { ChartIntake } from '@/api/charts/chart';
import { createChartOnce } from '@/api/charts/createOnce';
import { generateUnknownPseudonym } from '@/api/charts/eventCharts';
import {
  descriptorOf,
  toBlankIntake,
  toChartIntake,
  type IntakeWizardData,
} from '@/api/charts/rules/intakeForm';
import { sendUnknownPhoto } from '@/contexts/charts/photos';
import { useAuth } from '@/contexts/session/AuthProvider';
import { explainError, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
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
  const [isCreating, setCreating] = useState(false);
  const isBusy = useRef(false);
  const { chartId, data, sent } = form;

  async function create(
    makeIntake: (by: { userId: string; now: string }) => Promise<ChartIntake>,
  ): Promise<boolean> {
    if (!user || isBusy.current) return false;
    isBusy.current = true;
    setCreating(true);
    try {
      // A later try is no later patient.
      const now = sent?.intake_time ?? serverNow();
      const intake = await makeIntake({ userId: user.userId, now });
      form.markSent(intake);
      await createChartOnce(intake, chartId, sent);
      changed('charts');
      if (form.photoFile && 'unknown_pseudonym' in intake) sendUnknownPhoto(chartId, form.photoFile);
      form.finish(() => open(chartId));
      return true;
    } catch (error) {
      console.error('[CreatePatientWizard] Error creating chart:', messageOf(error));
      showAlert(
        'Chart Creation Failed',
        explainError(error, 'An unexpected error occurred. Please try again.'),
      );
      return false;
    } finally {
      isBusy.current = false;
      setCreating(false);
    }
  }

  const createChart = () =>
    create(async (by) =>
      toChartIntake(data, { eventId, ...by, pseudonym: await pseudonymFor(data, eventId, sent) }),
    );

  function skipTriage() {
    if (!eventId) return;
    showAlert(
      'Skip triage?',
      'Create a blank chart now and open it immediately? You can finish intake from the chart.',
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Continue',
          style: 'destructive',
          onPress: () => void create(async (by) => toBlankIntake(data, { eventId, ...by })),
        },
      ],
    );
  }

  return { isCreating, createChart, skipTriage };
}

/** The one of the last try stays as long as it fits: the patient may be known by it already. */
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
