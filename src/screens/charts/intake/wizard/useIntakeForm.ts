import type { ChartIntake } from '@/api/charts/chart';
import { EMPTY_INTAKE, isWorthKeeping, type IntakeWizardData } from '@/api/charts/rules/intakeForm';
import { describePatient } from '@/api/charts/uncharted';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { draftFiles } from '@/services/unsent/drafts';
import { takeMedia } from '@/services/pictures/pickMedia';
import { preparePicture } from '@/services/pictures/preparePicture';
import { serverNow } from '@/services/serverClock';

import { useUncharted, type Beginning, type Uncharted } from '../useUncharted';

import { LAST_STEP } from './steps';

interface Intake extends Uncharted {
  step: number;
  data: IntakeWizardData;
  /** The chart as each try has sent it. Drafts from an older version of the app only have the last one. */
  sent?: ChartIntake[] | ChartIntake;
}

const newIntake = (): Intake => ({
  chartId: randomUuid(),
  startedAt: serverNow(),
  step: 0,
  data: EMPTY_INTAKE,
});

const triedIn = ({ sent }: Intake) => [sent ?? []].flat();

const photoName = ({ chartId }: Intake) => `unknown-${chartId}`;

/** The wizard's entries for a new patient, kept on the phone. */
export function useIntakeForm(params?: Beginning) {
  const {
    entry: intake,
    setEntry: setIntake,
    create,
    finish,
  } = useUncharted<Intake>({
    form: 'intake',
    params,
    begin: newIntake,
    // A blank chart may already exist, though nothing was entered.
    hasEntries: (entry) => entry.mayBeThere === true || isWorthKeeping(entry.data),
    describe: ({ data }) => describePatient({ ...data, looks: data.unknownDescriptor }),
    restore: withPhoto,
    onForget: forgetPhoto,
  });
  const { data, step } = intake;

  function update(changes: Partial<IntakeWizardData>) {
    setIntake((held) => ({ ...held, data: { ...held.data, ...changes } }));
  }

  function goTo(next: number) {
    setIntake((held) => ({ ...held, step: Math.min(Math.max(next, 0), LAST_STEP) }));
  }

  async function takePhoto() {
    const [photo] = await takeMedia({
      reason: 'Allow camera access to attach an identification photo.',
      purpose: { for: 'draft', name: photoName(intake) },
    });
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
    tried: triedIn(intake),
    markTried: (sent: ChartIntake) => setIntake((held) => ({ ...held, sent: [...triedIn(held), sent] })),
    update,
    goTo,
    takePhoto,
    create,
    finish,
    /** The name of the draft file with the patient's photo, if there is one. */
    photoFile: data.unknownPhotoUri ? photoName(intake) : null,
  };
}

function forgetPhoto(intake: Intake): void {
  if (intake.data.unknownPhotoUri) void draftFiles.forget(photoName(intake)).catch(() => {});
}

/** Looks for the photo's file: the phone may have moved or lost it, or closed the app while the camera was open. */
async function withPhoto(draft: Intake, seenAt: string): Promise<Intake> {
  const photo = await draftFiles.find(photoName(draft)).catch(() => null);
  const data = { ...EMPTY_INTAKE, ...draft.data, seenAt: draft.data.seenAt || seenAt };
  return { ...draft, data: { ...data, unknownPhotoUri: photo || '' } };
}
