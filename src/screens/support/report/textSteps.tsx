/*
 * Provides the report steps that are answered in the user's own words. The bug step has two
 * labelled fields, while the other three each ask one question and share OpenQuestion for their
 * layout and focus. The text lives in the form: every keystroke is passed up as a partial change
 * and comes back as the value.
 */
import { useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';

import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { StepPanel } from '@/components/steps/StepPanel';

import type { PanelProps } from './panel';

/**
 * The assumed height of one line of text. A field for 4 lines is at least 4 * 22 + 24 = 112 high,
 * and one for 8 lines at least 200.
 */
const LINE = 22;

/** The height of a field for this many lines of text. */
const lines = (count: number) => ({ minHeight: count * LINE + 24 });

/**
 * Takes no isCurrent, so neither field here takes the focus by itself.
 */
export function StepWhatHappened({ form, onChange }: PanelProps) {
  return (
    <StepPanel>
      <Text size="headline" weight="bold" heading={2}>
        What happened?
      </Text>
      <FormField
        label="What did you see?"
        placeholder="Describe what happened..."
        multiline
        style={lines(4)}
        value={form.whatHappened}
        onChangeText={(whatHappened) => onChange({ whatHappened })}
      />
      <FormField
        label="What did you expect instead?"
        placeholder="Describe what should have happened..."
        multiline
        style={lines(4)}
        value={form.whatExpected}
        onChangeText={(whatExpected) => onChange({ whatExpected })}
      />
    </StepPanel>
  );
}

interface OpenQuestionProps extends PanelProps {
  /** Whether this step shows. Its field then takes the focus, which opens the keyboard. */
  isCurrent: boolean;
}

export function StepFeatureProblem({ form, onChange, isCurrent }: OpenQuestionProps) {
  return (
    <OpenQuestion
      title="What's the problem?"
      hint="What are you trying to do that you can't do today?"
      placeholder="Describe the problem..."
      lineCount={6}
      value={form.problemStatement}
      onChangeText={(problemStatement) => onChange({ problemStatement })}
      isCurrent={isCurrent}
    />
  );
}

export function StepFeatureIdeal({ form, onChange, isCurrent }: OpenQuestionProps) {
  return (
    <OpenQuestion
      title="What would you like to see?"
      hint="Describe your ideal solution — rough ideas are fine."
      placeholder="Describe your ideal solution..."
      lineCount={6}
      value={form.idealSolution}
      onChangeText={(idealSolution) => onChange({ idealSolution })}
      isCurrent={isCurrent}
    />
  );
}

export function StepFeedback({ form, onChange, isCurrent }: OpenQuestionProps) {
  return (
    <OpenQuestion
      title="What's on your mind?"
      placeholder="Share your thoughts..."
      lineCount={8}
      value={form.feedbackText}
      onChangeText={(feedbackText) => onChange({ feedbackText })}
      isCurrent={isCurrent}
    />
  );
}

/**
 * The title is also the field's hidden label. The placeholder, value and onChangeText are not
 * named in OpenQuestion, which hands them on to the field as the rest of its props.
 */
interface QuestionProps {
  title: string;
  hint?: string;
  placeholder: string;
  lineCount: number;
  value: string;
  onChangeText: (text: string) => void;
  isCurrent: boolean;
}

/** After this time, the step has slid in. If its field took the focus earlier, a browser would scroll to it at once. */
const FOCUSED_AFTER_MS = 350;

function OpenQuestion({ title, hint, lineCount, isCurrent, ...input }: QuestionProps) {
  const field = useRef<TextInput>(null);
  // Runs when the step becomes current or stops being so, not on each keystroke, so typing does
  // not set the focus again.
  useEffect(() => {
    if (!isCurrent) return;
    // The field is looked up when the time is over, not when the timer is set, and nothing happens
    // if it is gone by then.
    const timer = setTimeout(() => field.current?.focus(), FOCUSED_AFTER_MS);
    // Leaving the step or the screen within the 350 ms cancels the timer. Otherwise a field that
    // no longer shows would take the focus.
    return () => clearTimeout(timer);
  }, [isCurrent]);
  return (
    <StepPanel>
      <Column gap="xs">
        <Text size="headline" weight="bold" heading={2}>
          {title}
        </Text>
        {hint && <Text color="textSecondary">{hint}</Text>}
      </Column>
      <FormField ref={field} hidesLabel label={title} multiline style={lines(lineCount)} {...input} />
    </StepPanel>
  );
}
