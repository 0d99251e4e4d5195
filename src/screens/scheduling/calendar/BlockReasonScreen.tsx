/*
 * Lets a scheduler write the note for a blocked date on a screen of its own. The text isn't
 * returned through the route: it goes into the blockReason slot, from which useBlockDraft takes it
 * into the draft of the date that is open.
 */
import { useState } from 'react';

import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { formatCalendarDay } from '@/lib/time/days';
import type { ScreenProps } from '@/lib/navigation/routes';
import { forSchedulers } from '@/components/scheduling/forSchedulers';

import type { SchedulingRoutes } from '../routes';
import { blockReason } from './useBlockDraft';

/** Asks why a date is blocked. Only users who plan capacity see the reason. */
export const BlockReasonScreen = forSchedulers(BlockReason);

function BlockReason({ route, navigation }: ScreenProps<SchedulingRoutes, 'BlockReason'>) {
  // A date without a note yet starts with an empty text, which is also what later changes are
  // compared with.
  const { date, initialReason = '' } = route.params;
  const [text, setText] = useState(initialReason);
  const field = useFocusOnOpen();
  // Compared untrimmed, so even an added space counts as a change.
  const leave = useLeaveGuard(text !== initialReason);
  // The slot is filled before the screen is left. The text still differs from initialReason then,
  // so the way back goes through leave. An emptied text is handed over as '' and clears an earlier
  // note, whereas the header's back button hands over nothing.
  function save() {
    blockReason.set(text.trim());
    leave(navigation.goBack);
  }
  return (
    <Screen
      header={
        <ScreenHeader
          title="Block reason"
          onBack={navigation.goBack}
          rightLabel={text.trim() ? 'Save' : 'Skip'}
          onRightPress={save}
        />
      }
    >
      <Text weight="semiBold">{formatCalendarDay(date, 'Monday, January 5, 2026')}</Text>
      <Text color="textSecondary">
        Internal note only — visible to schedulers when reviewing this date&apos;s block history. Leave blank
        to skip.
      </Text>
      <FormField
        ref={field}
        label="Block reason"
        hidesLabel
        multiline
        placeholder="Why is this date being blocked?"
        value={text}
        onChangeText={setText}
        style={{ minHeight: 200 }}
      />
    </Screen>
  );
}
