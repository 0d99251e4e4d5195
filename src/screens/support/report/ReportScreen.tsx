/*
 * Walks the user through a report step by step, from its kind to a review, and then sends it. The
 * screen holds the form, the current step and whether the report was sent, while the panels only
 * read the form and pass back partial changes. The chosen type decides which panel stands at each
 * step, so the order of the panels, the titles and the step numbers used in the review must agree.
 * Sending goes through useReport, which uploads the screenshot first, then submits the report, and
 * hands any failure text back for the review to show.
 */
import { useState } from 'react';

import {
  INITIAL_FORM,
  REPORT_DRAFT,
  reportFieldsOf,
  submitReport,
  toPayload,
  uploadScreenshot,
  type ReportForm,
} from '@/api/support/reports';
import { canAdvance, stepTitles } from '@/api/support/reportSteps';
import { Button } from '@/components/basics/Button';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { Notice } from '@/components/states/Notice';
import { StepButtons } from '@/components/steps/StepButtons';
import { StepsScreen } from '@/components/steps/StepsScreen';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { messageOf } from '@/lib/text/errorText';
import { checkMayChange } from '@/services/viewedPerson';

import type { SupportRoutes } from '../routes';
import { StepArea, StepImpact, StepReportType } from './choiceSteps';
import { StepReproSteps } from './StepReproSteps';
import { StepReview } from './StepReview';
import { StepScreenshot } from './StepScreenshot';
import { StepFeatureIdeal, StepFeatureProblem, StepFeedback, StepWhatHappened } from './textSteps';

type Props = ScreenProps<SupportRoutes, 'Report'>;

/** Guides the user through a bug report, a feature request or feedback to the app's makers. */
export function ReportScreen({ route, navigation }: Props) {
  // The route can be opened without parameters, so these may be undefined, and useReporter allows
  // for that.
  const reporter = useReporter(route.params);
  const [form, setForm] = useState(INITIAL_FORM);
  const [step, setStep] = useState(0);
  const [isSent, setSent] = useState(false);
  // Puts a kept draft back. The draft holds the form but not the step, so the user starts again at
  // the first one.
  function restore(kept: ReportForm) {
    setForm(kept);
    setStep(0);
  }
  // The names keptAs and failure tie this call to the panels: keptAs goes to the screenshot step
  // as its draft key, and failure goes to the review as its error text.
  const { send, isSending, failure, keptAs } = useReport(form, restore, reporter, () => setSent(true));
  // Merges into the form as it is at that moment, not as it was when the panel was drawn. The
  // screenshot step calls this after a wait, and spreading an older form there would undo whatever
  // had changed meanwhile.
  const change = (changes: Partial<ReportForm>) => setForm((held) => ({ ...held, ...changes }));

  // This return has to stay below the hooks above, since React needs the same hooks to run on
  // every render.
  if (isSent) return <ThankYou onDone={navigation.goBack} />;

  const { reportType: type } = form;
  const titles = stepTitles(type);
  // The review has its own send button, so Next is hidden there. With six titles the last step is
  // 5. The check for a step above 0 keeps Next on the first step even when the list of titles has
  // a single entry.
  const isLast = step > 0 && step === titles.length - 1;
  const panel = { form, onChange: change };
  // Built once because its place depends on the type: it is the third panel for feedback, and the
  // sixth for a bug or a feature request.
  const review = (
    <StepReview
      form={form}
      onJumpToStep={setStep}
      onSubmit={send}
      isSubmitting={isSending}
      submitError={failure}
    />
  );
  return (
    <StepsScreen
      titles={titles}
      step={step}
      isBusy={isSending}
      onStep={(next) => {
        // Back at the first step, the user chooses the kind of report again. What they have written stays.
        if (next === 0) change({ reportType: null });
        // The panels below are matched to this number by position, counted from 0. Moving one
        // means changing the isCurrent checks and the step numbers in StepReview too.
        setStep(next);
      }}
      footer={(goBack) => (
        <StepButtons goBack={goBack} isBusy={isSending}>
          {!isLast && (
            <Button label="Next" disabled={!canAdvance(step, form)} onPress={() => setStep(step + 1)} />
          )}
        </StepButtons>
      )}
    >
      <StepReportType {...panel} userLevel={reporter.levelNumber} />
      {type === 'feedback' ? <StepFeedback {...panel} isCurrent={step === 1} /> : <StepArea {...panel} />}
      {type === 'feedback' ? (
        review
      ) : type === 'feature' ? (
        <StepFeatureProblem {...panel} isCurrent={step === 2} />
      ) : (
        <StepWhatHappened {...panel} />
      )}
      {type === 'feature' ? (
        <StepFeatureIdeal {...panel} isCurrent={step === 3} />
      ) : (
        <StepReproSteps {...panel} />
      )}
      {type === 'feature' ? <StepImpact {...panel} /> : <StepScreenshot {...panel} draftKey={keptAs!} />}
      {review}
    </StepsScreen>
  );
}

/** Who sends the report. The user's profile comes first, since it may not have been loaded when the screen was opened. */
function useReporter(given: SupportRoutes['Report']) {
  const { user, userProfile } = useAuth();
  // A level of 0 in the profile counts, but a level of 0 from the route does not: without a
  // profile, a given 0 or nothing becomes 1. The name and role skip empty strings as well, so an
  // empty fullName falls through to the route's name and then to the user's first name.
  return {
    levelNumber: userProfile?.levelNumber ?? (given?.levelNumber || 1),
    reporterName: userProfile?.fullName || given?.reporterName || user?.firstName || '',
    reporterRole: userProfile?.role || given?.reporterRole || '',
  };
}

const FAILED = 'Something went wrong — try again.';
const PICTURE_FAILED =
  "The screenshot couldn't be sent, so your report wasn't either. Try again, choose another one, or remove it.";

/** Sends the report. If that fails, the screen itself says so, and everything stays for another try. */
function useReport(
  form: ReportForm,
  restore: (form: ReportForm) => void,
  reporter: ReturnType<typeof useReporter>,
  then: () => void,
) {
  const [failure, setFailure] = useState<string | null>(null);
  // The upload below goes by the screenshot in these fields, not by form.screenshot itself.
  const fields = reportFieldsOf(form);
  const { save, isSending, keptAs } = useSave(
    async (key) => {
      const { reportType } = form;
      // Ends the attempt before anything is sent, and also narrows the type to non-null for the
      // payload below.
      if (!reportType) return false;
      // Clears the message of the previous attempt, so that it does not stand beside a new one in
      // progress.
      setFailure(null);
      // Comes before the upload, so if this check throws, no picture has been sent.
      checkMayChange();
      const address = fields.screenshot
        ? await uploadScreenshot(fields.screenshot).catch((cause: unknown) => {
            // Gives a failed upload a fixed text by which explain can recognise it, and keeps the
            // real error as its cause. The throw also stops the report from being submitted
            // without its picture.
            throw new Error(PICTURE_FAILED, { cause });
          })
        : null;
      await submitReport(toPayload({ ...form, reportType }, address, reporter), key);
    },
    {
      entry: [form, restore],
      draftKey: REPORT_DRAFT,
      isNew: true,
      // Tells the two failures apart by their text. Errors other than the picture's are shown with
      // the general message, not their own.
      explain: (error) => ({ message: messageOf(error) === PICTURE_FAILED ? PICTURE_FAILED : FAILED }),
      tell: (_title, message) => setFailure(message),
      then,
    },
  );
  return { send: () => void save(), isSending, failure, keptAs };
}

function ThankYou({ onDone }: { onDone: () => void }) {
  return (
    <Screen>
      <Notice
        icon="checkmark-circle"
        color="primary"
        title="Thank you!"
        titleSize="headline"
        message="Your report has been received."
      >
        <Button label="Done" onPress={onDone} />
      </Notice>
    </Screen>
  );
}
