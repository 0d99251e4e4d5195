import { useRef } from 'react';

import { applyEventExtension } from '@/api/scheduling/events/eventWindow';
import type { AdminShift } from '@/api/scheduling/shifts/adminShifts';
import {
  duplicateShifts,
  newCopiesId,
  previewDuplicateRanges,
  type DuplicatePreview,
} from '@/api/shifts/duplication';
import { notOffered, publishShifts, unpublishShifts } from '@/api/shifts/publishing';
import { useSending } from '@/components/forms/useSending';
import { countOf } from '@/lib/text/countOf';
import { explainError, isUnreachable } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { ask } from '@/services/ask';
import { newRecordIds, type Sent } from '@/services/unsent/newRecordIds';

import type { ShiftSelection } from './useShiftSelection';

/** What a scheduler does with several of a day's `shifts` at once. A failure keeps them selected for another try. */
export function useBulkActions(
  shifts: readonly AdminShift[],
  { selectedIds, end }: Pick<ShiftSelection, 'selectedIds' | 'end'>,
) {
  const { isSending, run } = useSending();
  const lastCopies = useRef<Omit<Sent, 'is'>>(null);

  const publish = () =>
    run(async () => {
      const result = await publishShifts(selectedIds);
      if (!result.success) return fail('Publish failed', result.error);
      const { publishedIds, skipped } = result;
      const whyHidden = notOffered(shifts.filter(({ shiftId }) => publishedIds.includes(shiftId)));
      tellDone('published', publishedIds, skipped, 'already published or invalid status', whyHidden);
      end();
    });

  const unpublish = () =>
    run(async () => {
      const result = await unpublishShifts(selectedIds);
      if (!result.success) return fail('Unpublish failed', result.error);
      const { unpublishedIds, skipped } = result;
      tellDone('unpublished', unpublishedIds, skipped, 'already checked in or wrong status');
      end();
    });

  const duplicate = () =>
    run(async () => {
      const preview = await previewDuplicateRanges(selectedIds, { offsetDays: 1 });
      if (preview.error) return fail('Cannot duplicate', preview.error);
      if (!(await mayDuplicate(selectedIds.length, preview))) return false;
      const words = `copies of ${[...selectedIds].sort().join()}`;
      const last = lastCopies.current;
      const id = last?.words === words ? last.id : await newRecordIds.take(words, words, newCopiesId);
      if (id === null) return false;
      lastCopies.current = { id, words };
      const result = await duplicateShifts(selectedIds, { offsetDays: 1, id });
      if (!result.success) {
        // Earlier copies may have arrived and been deleted since. Another try then makes new ones.
        if (!isUnreachable(new Error(result.error))) lastCopies.current = null;
        return fail('Duplicate failed', result.error);
      }
      lastCopies.current = null;
      await newRecordIds.hasArrived(words);
      const widened = await Promise.all(
        Object.entries(preview.extensionsByEvent).map(([event, patch]) => applyEventExtension(event, patch)),
      );
      const made = `${countOf(result.duplicatedIds.length, 'draft shift')} created for the next day.`;
      showAlert('Shifts duplicated', made + extensionSentence(widened));
      end();
    });

  return {
    isReady: selectedIds.length > 0 && !isSending,
    publish: () => void publish(),
    unpublish: () => void unpublish(),
    duplicate: () => void duplicate(),
  };
}

function tellDone(
  what: string,
  done: readonly string[],
  skipped: readonly unknown[] = [],
  why: string,
  more: string | null = null,
): void {
  const told =
    skipped.length > 0
      ? `${done.length} ${what}, ${skipped.length} skipped (${why}).`
      : `${countOf(done.length, 'shift')} ${what}.`;
  showAlert(`Shifts ${what}`, more ? `${told} ${more}` : told);
}

function fail(title: string, reason: string | undefined): false {
  showAlert(title, explainError(new Error(reason), 'Please try again.'));
  return false;
}

/** Asks before duplicating. If copies lie outside their event, it must become longer. */
function mayDuplicate(count: number, preview: DuplicatePreview): Promise<boolean> {
  const { outOfRangeCount: outside, longCount, extensionsByEvent, eventNamesById } = preview;
  const events = Object.keys(extensionsByEvent);
  const isOne = events.length === 1;
  const name = eventNamesById[events[0] ?? ''];
  const place = !isOne ? `${events.length} events` : name ? `"${name}"` : 'the event';
  const [title, question, yes] =
    outside === 0
      ? ['Duplicate shifts', `Create ${countOf(count, 'new draft shift')} for the next day?`, 'Duplicate']
      : [
          'Shifts outside event range',
          `${outside} of ${count} duplicate${outside === 1 ? '' : 's'} would land outside ${place}. ` +
            `Extend ${isOne ? 'the event' : 'them'} to fit?`,
          'Extend & Duplicate',
        ];
  const long = longCount ? ` ${longCount} of ${count} will last a day or more.` : '';
  return ask(title, question + long, { yes });
}

function extensionSentence(widened: readonly boolean[]): string {
  const failed = widened.filter((isDone) => !isDone).length;
  if (failed > 0) {
    return ` Event date${failed === 1 ? '' : 's'} could not be extended — please update manually in Event Settings.`;
  }
  return widened.length > 0 ? ' Event range extended to fit.' : '';
}
