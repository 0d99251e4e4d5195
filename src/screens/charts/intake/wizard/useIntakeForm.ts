import { useEffect, useRef, useState } from 'react';

import type { ChartIntake } from '../../../../api/charts/chart';
import { EMPTY_INTAKE, isWorthKeeping, type IntakeWizardData } from '../../../../api/charts/rules/intakeForm';
import { useDraft } from '../../../../components/forms/useDraft';
import { useLeaveGuard } from '../../../../components/forms/useLeaveGuard';
import { randomUuid } from '../../../../lib/randomUuid';
import { messageOf } from '../../../../lib/text/errorText';
import { formatDateTime24 } from '../../../../lib/time/time24';
import { showAlert } from '../../../../services/alert';
import { draftFiles } from '../../../../services/drafts';
import { takeMedia } from '../../../../services/pictures/pickMedia';
import { preparePicture } from '../../../../services/pictures/preparePicture';

import { LAST_STEP } from './steps';

interface Intake {
  /** Of the chart that this becomes: however often it is sent, it stays one. */
  chartId: string;
  startedAt: string;
  step: number;
  data: IntakeWizardData;
  /** With what a chart was asked for that nobody knows to be there. */
  sent?: ChartIntake;
}

const newIntake = (): Intake => ({
  chartId: randomUuid(),
  startedAt: new Date().toISOString(),
  step: 0,
  data: EMPTY_INTAKE,
});

const photoName = ({ chartId }: Intake) => `unknown-${chartId}`;

/** The new patient of an event. It stays on the phone until there is a chart of it, also over the end of the app. */
export function useIntakeForm(eventId: string) {
  const [intake, setIntake] = useState(newIntake);
  const { data, step } = intake;
  const hasEntries = isWorthKeeping(data);

  async function takeUp(draft: Intake) {
    const photo = draft.data.unknownPhotoUri && (await draftFiles.find(photoName(draft)).catch(() => null));
    setIntake({ ...draft, data: { ...EMPTY_INTAKE, ...draft.data, unknownPhotoUri: photo || '' } });
    // It must not be taken for the patient who is here now.
    showAlert('Continue this patient?', describe(draft), [
      {
        text: 'New Patient',
        style: 'destructive',
        onPress() {
          forgetPhoto(draft);
          setIntake(newIntake());
        },
      },
      { text: 'Continue' },
    ]);
  }

  const dropDraft = useDraft(`intake-${eventId}`, hasEntries ? intake : null, (draft) => {
    if (draft) void takeUp(draft);
  });
  /** Who waits for the server's answer knows only the form of before. */
  const dropLatest = useRef(dropDraft);
  useEffect(() => {
    dropLatest.current = dropDraft;
  });
  const leaveFreely = useLeaveGuard(hasEntries, {
    title: 'Discard this patient?',
    message: 'No chart has been created yet.',
    onDiscard: forget,
  });

  function forget() {
    dropDraft();
    forgetPhoto(intake);
  }

  function update(changes: Partial<IntakeWizardData>) {
    setIntake((held) => ({ ...held, data: { ...held.data, ...changes } }));
  }

  function goTo(next: number) {
    setIntake((held) => ({ ...held, step: Math.min(Math.max(next, 0), LAST_STEP) }));
  }

  async function takePhoto() {
    const [photo] = await takeMedia({ reason: 'Allow camera access to attach an identification photo.' });
    if (!photo) return;
    try {
      const { uri } = await preparePicture(photo);
      await draftFiles.keep(photoName(intake), uri);
      update({ unknownPhotoUri: uri });
    } catch (error) {
      console.warn('[CreatePatientWizard] Photo not kept:', messageOf(error));
      showAlert('Photo not added', 'Please take it again.');
    }
  }

  return {
    chartId: intake.chartId,
    data,
    step,
    sent: intake.sent,
    markSent: (sent: ChartIntake) => setIntake((held) => ({ ...held, sent })),
    update,
    goTo,
    takePhoto,
    /** Leaves for the chart that was made of it. */
    finish(open: () => void) {
      dropLatest.current();
      leaveFreely(open);
    },
    /** Once nobody needs the photo any more. */
    forgetPhoto: () => forgetPhoto(intake),
  };
}

function forgetPhoto(intake: Intake): void {
  if (intake.data.unknownPhotoUri) void draftFiles.forget(photoName(intake)).catch(() => {});
}

function describe({ data, startedAt }: Intake): string {
  const name =
    `${data.firstName} ${data.lastName}`.trim() || data.unknownDescriptor || 'A patient without a name';
  const patient = data.chiefComplaint ? `${name}, ${data.chiefComplaint}` : name;
  return `${patient}. You began at ${formatDateTime24(startedAt)} and no chart was created.`;
}
