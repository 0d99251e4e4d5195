/*
 * Collects a category, a time span and an explanation for office work that was never clocked, and
 * submits them as one missed timesheet. The outer screen loads the rules and the remaining passes
 * and mounts the form only once both are there. The form holds everything entered in one object,
 * which it shares with useSave, and on each render works out the shown span and the reason that
 * holds back the submission. The time rows, the explanation and the category all report back
 * through one change function.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import {
  missedTimesheetPasses,
  missedTimesheetRules,
  submitMissedTimesheet,
  type MissedTimesheetConfig,
} from '@/api/timesheets/missed';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { EditableRow } from '@/components/fields/EditableRow';
import { FieldError } from '@/components/fields/FieldFrame';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useSave } from '@/components/forms/useSave';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EventTimeRow } from '@/components/editors/EventTimeRow';
import { NotLoaded } from '@/components/states/NotLoaded';
import { LoadingState } from '@/components/states/LoadingState';
import { CategorySheet } from '@/components/timesheets/CategorySheet';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import { serverTime } from '@/services/serverClock';

import { Banner } from './detail/Block';
import { explainRefusal, limitsOf, problemOfSpan, withStart, type Span } from './missedTimesheet';

const HOUR_MS = 60 * 60_000;

/** Submits office work for which the user forgot to start a timesheet. */
export function MissedTimesheetScreen() {
  const navigation = useNavigation();
  const rules = useLoaded(missedTimesheetRules());
  const passes = useLoaded(missedTimesheetPasses());
  // These are checks for loaded objects, not for the count, so a user with 0 passes left still
  // gets the form, with a banner and a reason on the button.
  if (rules.data && passes.data) {
    return <MissedTimesheetForm rules={rules.data} remaining={passes.data.remaining} />;
  }
  return (
    <Screen header={<ScreenHeader title={TITLE} onBack={navigation.goBack} />}>
      <NotLoaded
        {...passes}
        failedTitle="Could not load missed-timesheet settings."
        placeholder={<LoadingState label="Loading…" />}
      />
    </Screen>
  );
}

const TITLE = 'Missed Timesheet';

interface MissedTimesheetFormProps {
  rules: MissedTimesheetConfig;
  /** How many missed timesheets the user may still submit this week. */
  remaining: number;
}

interface Entered {
  explanation: string;
  category: string | null;
  /** ISO texts. Until the user enters something, this is null and the last hour before the form was opened shows. */
  span: { start: string; end: string } | null;
}

/**
 * The starting state of the form. It is shared between mounts, so it must not be mutated; change
 * copies it instead.
 */
const NOTHING: Entered = { explanation: '', category: null, span: null };

function MissedTimesheetForm({ rules, remaining }: MissedTimesheetFormProps) {
  const navigation = useNavigation();
  // Fixed once per mounted form and taken from the server clock. A value read anew on each render
  // would shift the default span and the limits while the user types.
  const [openedAt] = useState(() => new Date(serverTime()));
  const [entered, setEntered] = useState(NOTHING);
  const { explanation, category } = entered;
  const span = spanOf(entered, openedAt);
  // The null check narrows category to a string for the request. Without a category nothing is
  // sent and the result is false. The explanation goes out trimmed, in the form in which its
  // length was checked.
  const { save, isSending } = useSave(
    async () =>
      category !== null &&
      submitMissedTimesheet({
        category,
        timeStart: span.start,
        timeEnd: span.end,
        explanation: explanation.trim(),
      }),
    {
      entry: [entered, setEntered],
      draftKey: 'forgotten hours',
      isNew: true,
      explain: explainRefusal,
      then: navigation.goBack,
    },
  );
  useBlockAutoReload();

  const limits = limitsOf(openedAt, rules.windowDays);
  const problem = problemOfSpan(span, limits);
  // Spaces at either end don't count, so ten spaces followed by "ok" have a length of 2.
  const isExplained = explanation.trim().length >= rules.minExplanationLength;
  // Only the first reason that applies reaches the button. With 0 passes left and an empty
  // explanation, the user reads about the passes; the problem of the span comes last, once the
  // other three are settled.
  const missing =
    (remaining <= 0 && 'No passes are left this week.') ||
    (!isExplained && 'Say a little more about what you did.') ||
    (category === null && 'Pick a category.') ||
    problem;
  // The first change also keeps the shown times, so that they are still the same if the draft is opened days later.
  const change = (changes: Partial<Entered>) =>
    setEntered((held) => ({ ...held, span: textsOf(spanOf(held, openedAt)), ...changes }));
  // The new span comes after the one that change keeps, so it wins. A new end replaces just the
  // end, while a new start goes through withStart with the span and the limits.
  const choose = (chosen: Span) => change({ span: textsOf(chosen) });

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title={TITLE} onBack={navigation.goBack} />}
      footer={
        <Button
          label="Submit Missed Timesheet"
          accessibilityLabel="Submit missed timesheet"
          busy={isSending}
          missing={missing}
          onPress={() => void save()}
        />
      }
    >
      {remaining <= 0 && (
        <Banner
          icon="lock-closed"
          color="destructive"
          label="Out of passes this week."
          text="Passes refresh Sunday. Contact your manager if this is urgent."
        />
      )}
      <Columns most={2}>
        <Explanation
          text={explanation}
          leastLength={rules.minExplanationLength}
          disabled={isSending}
          onChange={(text) => change({ explanation: text })}
        />
        <Column gap="sm">
          <Category
            category={category}
            disabled={isSending}
            onChange={(label) => change({ category: label })}
          />
          <Column gap="sm">
            <EventTimeRow
              label="Start"
              value={span.start}
              timeZone={null}
              disabled={isSending}
              onChange={(start) => choose(withStart(span, start, limits))}
            />
            <EventTimeRow
              label="End"
              value={span.end}
              timeZone={null}
              disabled={isSending}
              onChange={(end) => choose({ ...span, end })}
            />
            {problem && <FieldError message={problem} />}
          </Column>
          <Text size="note" color="textQuiet">
            This timesheet will be flagged for review and uses one of your weekly passes. Passes refresh every
            Sunday.
          </Text>
        </Column>
      </Columns>
    </Screen>
  );
}

/**
 * Turns the held texts into dates, or gives the default while there are none: a form opened at
 * 10:15 shows 09:15 to 10:15.
 */
function spanOf({ span }: Entered, openedAt: Date): Span {
  if (!span) return { start: new Date(openedAt.getTime() - HOUR_MS), end: openedAt };
  return { start: new Date(span.start), end: new Date(span.end) };
}

/**
 * The way back from spanOf. The texts are in UTC and keep the milliseconds, so a round trip
 * changes nothing; an invalid date would throw a RangeError here.
 */
const textsOf = ({ start, end }: Span) => ({ start: start.toISOString(), end: end.toISOString() });

interface ExplanationProps {
  text: string;
  leastLength: number;
  disabled: boolean;
  onChange: (text: string) => void;
}

function Explanation({ text, leastLength, disabled, onChange }: ExplanationProps) {
  const field = useFocusOnOpen();
  // Counted on the trimmed text just as the form does it, so the tick and the button agree. With a
  // least length of 20, 19 characters show "19 / 20" without a tick, and 20 characters show it.
  const length = text.trim().length;
  const isEnough = length >= leastLength;
  return (
    <Column gap="sm">
      <Required label="What did you do, and why didn't you clock in?" />
      <Text size="note" color="textQuiet">
        {`Minimum ${leastLength} characters. Be specific so the reviewer can approve quickly.`}
      </Text>
      <FormField
        ref={field}
        label="Explanation"
        hidesLabel
        multiline
        value={text}
        onChangeText={onChange}
        disabled={disabled}
        placeholder="e.g. Jordan asked me to fill three open shifts for Saturday while I was on the train. By the time I opened the app, everything was staffed."
        helperText={`${length} / ${leastLength}${isEnough ? ' ✓' : ''}`}
        helperTextColor={isEnough ? 'success' : 'textQuiet'}
        style={{ minHeight: 160 }}
      />
    </Column>
  );
}

interface CategoryProps {
  category: string | null;
  disabled: boolean;
  onChange: (category: string) => void;
}

/**
 * The sheet's visibility lives here, while the category belongs to the form. A selection is only
 * passed up; closing happens through onClose.
 */
function Category({ category, disabled, onChange }: CategoryProps) {
  const [isChoosing, setChoosing] = useState(false);
  return (
    <>
      <EditableRow
        label="Category *"
        icon="folder-outline"
        value={category}
        placeholder="Pick a category…"
        disabled={disabled}
        onPress={() => setChoosing(true)}
      />
      <CategorySheet
        title="Pick a category"
        visible={isChoosing}
        current={category}
        onClose={() => setChoosing(false)}
        onSelect={onChange}
      />
    </>
  );
}

/**
 * The star is nested in the label's text so that it flows with it when the label wraps.
 */
const Required = ({ label }: { label: string }) => (
  <Text size="label" weight="semiBold">
    {`${label} `}
    <Text size="label" weight="semiBold" color="destructive">
      *
    </Text>
  </Text>
);
