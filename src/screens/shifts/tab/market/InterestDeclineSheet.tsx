/*
 * Asks what a refusal means before anything is sent: passing on this one shift, or being
 * unavailable during its hours. The sheet only reports the choice through `onPick`, and the caller
 * turns it into an answer and closes the sheet by setting `source` to null.
 */
import type { OpenShift } from '@/api/marketplace/openShifts';
import { Text } from '@/components/basics/Text';
import { ChoiceRow } from '@/components/lists/ChoiceRow';
import { DraggableSheet } from '@/components/overlays/DraggableSheet';
import { formatClocks, formatDateShort } from '@/lib/time/time24';

import { SheetTitle } from './SheetTitle';
import { useSheetStop } from './useSheetStop';

/**
 * Has no id, so the sheet's key is made of the event name and the start instead. Two shifts that
 * share both count as the same one.
 */
type DeclinedShift = Pick<OpenShift, 'eventName' | 'startDate' | 'endDate' | 'timeZone'>;

interface InterestDeclineSheetProps {
  /**
   * Null while no refusal is being asked about.
   */
  source: DeclinedShift | null;
  onClose: () => void;
  /**
   * The sheet doesn't call `onClose` after a choice, so the handler has to close it too.
   */
  onPick: (choice: 'skip_this_one' | 'unavailable') => void;
}

/** Asks whether the provider declines only this shift, or can't work at that time at all. */
export function InterestDeclineSheet({ source, onClose, onPick }: InterestDeclineSheetProps) {
  return (
    <DraggableSheet
      source={source}
      keyOf={({ eventName, startDate }) => `${eventName}|${startDate}`}
      stops={useSheetStop(52, 490)}
      onClose={onClose}
    >
      {({ eventName, startDate, endDate, timeZone }) => {
        // Formatted once, in the shift's own time zone, and used twice. The hours in the summary
        // and the hours that the second choice offers to block therefore can't differ.
        const hours = formatClocks([startDate, endDate], timeZone);
        return (
          <>
            <SheetTitle title="Not interested?" onClose={onClose} />
            <Text weight="medium" color="textSecondary">
              {`${eventName} · ${formatDateShort(startDate, timeZone)} · ${hours}`}
            </Text>
            <ChoiceRow
              background="card"
              icon="play-skip-forward"
              title="Skip just this shift"
              subtitle="I'm free those hours, but I'll pass on this one. Undo anytime in My Responses."
              color="textSecondary"
              onPress={() => onPick('skip_this_one')}
            />
            <ChoiceRow
              background="card"
              icon="calendar-clear-outline"
              title="I'm unavailable that day"
              subtitle={`Block ${hours} on my schedule. You won't see or get notified about shifts in this window — manage it under My Responses → My Availability.`}
              color="alert"
              onPress={() => onPick('unavailable')}
            />
          </>
        );
      }}
    </DraggableSheet>
  );
}
