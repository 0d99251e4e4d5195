/*
 * Shows the entered report for a last look and offers to send it. The parts are worked out from
 * the form by its type, and those without a value are left out. Each part knows the step at which
 * it was entered, so its Edit button can jump there. Sending and its state belong to the parent,
 * which passes in the progress and the error text.
 */
import type { ReactNode } from 'react';

import { filledSteps, type ReportForm } from '@/api/support/reports';
import { REPORT_TYPE_OPTIONS } from '@/api/support/reportSteps';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { Picture } from '@/components/pictures/Picture';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { FollowUp, StepPanel } from '@/components/steps/StepPanel';

interface StepReviewProps {
  form: ReportForm;
  /**
   * ReportScreen passes its plain step setter here. Editing the type therefore returns to step 0
   * with the choice still marked, whereas going back there through the steps clears it.
   */
  onJumpToStep: (step: number) => void;
  onSubmit: () => void;
  isSubmitting: boolean;
  submitError: string | null;
}

/** Shows what the user has entered. The report also tells who they are and which version of the app they use. */
export function StepReview({ form, onJumpToStep, onSubmit, isSubmitting, submitError }: StepReviewProps) {
  return (
    <StepPanel>
      <Text size="headline" weight="bold" heading={2}>
        Review your report
      </Text>
      <Column gap="sm">
        {partsOf(form).map(
          ({ label, step, value }) =>
            value && (
              <ReviewSection
                key={label}
                label={label}
                isFixed={isSubmitting}
                onEdit={() => onJumpToStep(step)}
              >
                {typeof value === 'string' ? <Text>{value}</Text> : value}
              </ReviewSection>
            ),
        )}
      </Column>
      {submitError && (
        <FollowUp>
          <ErrorBanner message={submitError} />
        </FollowUp>
      )}
      <Button label="Send Report" busy={isSubmitting} onPress={onSubmit} />
    </StepPanel>
  );
}

/**
 * One entry of the review. Its label also serves as the React key, so labels must differ within a
 * report.
 */
interface Part {
  label: string;
  /** The step at which this part can be changed. */
  step: number;
  /**
   * An empty string, null or undefined hides the part. A string is wrapped in Text, and anything
   * else, such as the picture, is drawn as it is.
   */
  value: ReactNode;
}

/**
 * The step numbers here repeat the order of the panels in ReportScreen, and nothing checks that
 * they match. Two parts can share a step: what happened and what was expected are both entered at
 * step 2.
 */
function partsOf(form: ReportForm): Part[] {
  // Nothing is found while no type is chosen, and the type's part is then left out.
  const chosen = REPORT_TYPE_OPTIONS.find(({ type }) => type === form.reportType);
  const type = { label: 'Type', step: 0, value: chosen && `${chosen.emoji} ${chosen.label}` };
  const area = { label: 'Area', step: 1, value: form.area };
  switch (form.reportType) {
    // The steps to reproduce are numbered after filledSteps has picked them, so the numbers run on
    // without gaps: two picked steps read 1 and 2 wherever they stood in the form. If none are
    // picked, the joined text is empty and the part is left out.
    case 'bug':
      return [
        type,
        area,
        { label: 'What happened', step: 2, value: form.whatHappened },
        { label: 'What was expected', step: 2, value: form.whatExpected },
        {
          label: 'Steps to reproduce',
          step: 3,
          value: filledSteps(form)
            .map((step, index) => `${index + 1}. ${step}`)
            .join('\n'),
        },
        {
          label: 'Screenshot',
          step: 4,
          value: form.screenshot && (
            <Picture source={form.screenshot.uri} label="Your screenshot" height={160} fit="cover" />
          ),
        },
      ];
    case 'feature':
      return [
        type,
        area,
        { label: 'Problem', step: 2, value: form.problemStatement },
        { label: 'Ideal solution', step: 3, value: form.idealSolution },
        { label: 'Who is affected', step: 4, value: form.impact },
      ];
    // Covers feedback, and also a form without a type.
    default:
      return [type, { label: 'Feedback', step: 1, value: form.feedbackText }];
  }
}

interface ReviewSectionProps {
  label: string;
  /**
   * True while the report is being sent. It disables Edit, so the user cannot jump to another step
   * in the meantime.
   */
  isFixed: boolean;
  onEdit: () => void;
  children: ReactNode;
}

function ReviewSection({ label, isFixed, onEdit, children }: ReviewSectionProps) {
  return (
    <Card gap="xs">
      <Row>
        <Column fill>
          <SectionTitle title={label} />
        </Column>
        <TextButton
          isInLine
          label="Edit"
          size="label"
          accessibilityLabel={`Edit ${label}`}
          disabled={isFixed}
          style={{ alignItems: 'flex-end' }}
          onPress={onEdit}
        />
      </Row>
      {children}
    </Card>
  );
}
