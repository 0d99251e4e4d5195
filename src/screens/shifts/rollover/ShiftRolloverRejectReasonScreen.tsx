import { useState } from 'react';

import { endOfRollover, rejectShiftRollover } from '@/api/shifts/rollovers';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { EventTimeRow } from '@/components/editors/EventTimeRow';
import { FormField } from '@/components/fields/FormField';
import { useSave } from '@/components/forms/useSave';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useMayLeave } from '@/contexts/shifts/useMayLeave';
import { otherEndOfHours, SAME_TIME_MS } from '@/contexts/shifts/useShiftRoad';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatTime24WithTz } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import { ask } from '@/services/ask';
import { serverTime } from '@/services/serverClock';

import type { ShiftRoutes } from '../routes';
import { explainRefusal } from './explainRefusal';
import { QuestionOver } from './QuestionOver';

const MAX_REASON_LENGTH = 500;
const MAY_HAVE_WORKED_ON_MS = 30 * 60_000;

interface Entered {
  text: string;
  /** When the provider left their last shift, if the recorded end is wrong. */
  leftAt?: string;
}

/** Asks why the provider isn't working the shift that has begun. */
export function ShiftRolloverRejectReasonScreen({
  route: { params },
  navigation,
}: ScreenProps<ShiftRoutes, 'ShiftRolloverRejectReason'>) {
  const { refreshCurrentShift } = useShift();
  const mayLeave = useMayLeave();
  const [entered, setEntered] = useState<Entered>({ text: '' });
  const { text, leftAt } = entered;
  const change = (changes: Partial<Entered>) => setEntered((held) => ({ ...held, ...changes }));
  const reason = text.trim() || null;
  const lastEnd = leftAt ?? params.prevEnd;
  const { data: end } = useLoaded(endOfRollover(params.rolloverId));
  const close = () => navigation.pop(isOverQuestion() ? 2 : 1);
  const { save, finish, isSending } = useSave(
    async () => {
      const ended = await rejectShiftRollover(params.rolloverId, reason, leftAt);
      if (leftAt && ended && Math.abs(Date.parse(ended) - Date.parse(leftAt)) >= SAME_TIME_MS) {
        showAlert('Your Time Was Noted', otherEndOfHours(ended, params.timeZone));
      }
      // The app must not go on as if the provider were working the shift.
      void refreshCurrentShift();
    },
    {
      check: async () => ((await isEndRight()) && (await mayLeave({ isUndone: true }))) || null,
      entry: [entered, setEntered],
      hasChanges: Boolean(reason ?? leftAt) && !end,
      // The entry is kept, since the question may be asked again meanwhile and cover this page.
      draftKey: `rejected rollover ${params.rolloverId}`,
      failureTitle: 'Could not reject',
      explain: (error) => ({ message: explainRefusal(error) }),
      then: close,
    },
  );

  /** A provider who answers late may have worked on after the end that the page has filled in. */
  async function isEndRight(): Promise<boolean> {
    const { prevEnd, timeZone } = params;
    if (leftAt || !prevEnd || serverTime() - Date.parse(prevEnd) <= MAY_HAVE_WORKED_ON_MS) return true;
    const paidUntil = `You are paid until ${formatTime24WithTz(prevEnd, timeZone)}.`;
    const question = `${paidUntil} If you worked longer, cancel and enter when you finished.`;
    return ask('Check your hours', question, { yes: 'Submit' });
  }

  const isOverQuestion = () => navigation.getState().routes.at(-2)?.name === 'ShiftRolloverConfirm';

  if (end && !isSending) {
    return <QuestionOver end={end} onClose={() => void finish(async () => null, { then: close })} />;
  }

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title="Why?" onBack={navigation.goBack} />}
      footer={
        <Button
          kind="stop"
          label="Submit"
          accessibilityLabel="Submit rejection"
          busy={isSending}
          onPress={() => void save()}
        />
      }
    >
      {lastEnd ? (
        <EventTimeRow
          label="When did you finish your last shift?"
          value={new Date(lastEnd)}
          timeZone={params.timeZone}
          disabled={isSending}
          onChange={(time) => change({ leftAt: time.toISOString() })}
        />
      ) : null}
      <Text color="textSecondary">{"Tell us briefly why this isn't your shift, or leave blank."}</Text>
      <FormField
        label="Reason"
        hidesLabel
        placeholder="e.g. I'm not at this venue"
        value={text}
        onChangeText={(typed) => change({ text: typed })}
        maxLength={MAX_REASON_LENGTH}
        multiline
        autoFocus
      />
    </Screen>
  );
}
