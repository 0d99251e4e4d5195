import { useNavigation } from '@react-navigation/native';
import { useRef } from 'react';

import { editableShift, type EditableShift } from '@/api/scheduling/shifts/editableShift';
import { triggerEventChatSync } from '@/api/scheduling/events/eventChatSync';
import { applyEventExtension } from '@/api/scheduling/events/eventWindow';
import { updateShift } from '@/api/scheduling/shifts/shiftWrites';
import { notOffered, publishShifts, unpublishShifts } from '@/api/shifts/publishing';
import { useForm } from '@/components/forms/useForm';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { useLastKnown } from '@/lib/state/useLastKnown';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { loadNow } from '@/services/data/reads';

import { revived } from '../eventFields/useEventDates';

import { fitToEvent } from './fitToEvent';
import { fitToStaff } from './fitToStaff';
import {
  deriveStatusForProviderChange,
  hasTimes,
  problemOf,
  SHIFT_LABELS,
  shiftInWords,
  storedShiftValues,
  toShiftChanges,
  toShiftInput,
  type ShiftFormState,
} from './shiftForm';

const NOT_EXTENDED = 'but the event dates could not be updated. Extend the event manually in Event Settings.';

/** The form of an existing shift, which can also be published or made a draft again. */
export function useShiftEditor(shiftId: string) {
  const navigation = useNavigation();
  const loaded = useLoaded(editableShift(shiftId));
  // Without the shift's event, the time zone of its times isn't known.
  const shift = loaded.data?.eventId ? loaded.data : null;
  const asRead = useRef<EditableShift>(null);
  const form = useForm<ShiftFormState>(
    shift ? storedShiftValues(shift) : loaded.data === null ? null : undefined,
    async (changes, values) => {
      const before = asRead.current ?? shift;
      if (!before) return false;
      await updateShift(shiftId, toShiftChanges(changes, revived(values), before), before);
    },
    {
      async readAgain() {
        asRead.current = await loadNow(editableShift(shiftId));
        return asRead.current && storedShiftValues(asRead.current);
      },
      labels: SHIFT_LABELS,
      inWords: shiftInWords,
      draftKey: `shift ${shiftId}`,
      failureTitle: 'Error',
      failureMessage: 'Failed to update shift. Please try again.',
    },
  );
  const known = useLastKnown(shift);
  const [isActing, run] = useOneAtATime();
  const { change } = form;
  const values = form.values && revived(form.values);
  const problem = values ? problemOf(values) : null;
  const whyHidden = shift && values && notOffered([toShiftInput(values, shift.eventTimeZone)]);
  // A shift can't be staffed without times. If it has none, those that the form shows can be saved without another change.
  const hasChanges = form.hasChanges || (shift !== null && !hasTimes(shift));

  /** Saves the changes, and tells whether the event is now as long as the shift needs. Null if nothing was saved. */
  async function store(): Promise<{ isExtended: boolean } | null> {
    if (!shift || !values) return null;
    if (!(await fitToStaff(values, shift.eventTimeZone, toShiftChanges(form.changes, values, shift))))
      return null;
    const extension = await fitToEvent(values, shift);
    if (!extension || !(await form.save())) return null;
    void triggerEventChatSync(shift.eventId, 'EditShift');
    return { isExtended: await applyEventExtension(shift.eventId, extension) };
  }

  const close = () => form.leave(navigation.goBack);

  const save = () =>
    run(async () => {
      const stored = await store();
      if (!stored || !shift || !values) return;
      const isGivenOut = values.staff && shift.autoPublishOnAssign && isDraft(shift.status);
      const failure = isGivenOut ? await publishDraft(shiftId, true) : null;
      const { shiftType } = values;
      if (failure) {
        const event = stored.isExtended ? '' : ` The shift is saved, ${NOT_EXTENDED}`;
        showAlert(
          'Shift Updated (not published)',
          `${shiftType} shift saved, but it is still a draft: ${failure}${event}`,
        );
      } else if (stored.isExtended) {
        const isWithdrawn =
          isPublished(shift.status) &&
          isDraft(deriveStatusForProviderChange(shift.status, values.staff !== null));
        const next = whyHidden
          ? `It is a draft now. ${whyHidden} Then publish it.`
          : 'It is a draft now: publish it so that others can take it.';
        const updated = `${shiftType} shift updated successfully.`;
        showAlert('Shift Updated', isWithdrawn ? `${updated} ${next}` : updated, [
          { text: 'OK', onPress: close },
        ]);
      } else {
        showAlert('Shift Updated (event not extended)', `${shiftType} shift saved, ${NOT_EXTENDED}`, [
          { text: 'OK', onPress: close },
        ]);
      }
    });

  /** Saves the changes before it publishes the shift. */
  const publish = (notify: boolean, onDone: () => void) =>
    run(async () => {
      const stored = hasChanges ? await store() : { isExtended: true };
      // The sheet closes, so that the user can correct the shift in the form below it.
      if (!stored) return onDone();
      const failure = await publishDraft(shiftId, notify);
      if (failure) return showAlert('Publish Failed', failure);
      onDone();
      const event = stored.isExtended ? '' : ` Its changes are saved, ${NOT_EXTENDED}`;
      showAlert(
        'Shift Published',
        (values?.staff
          ? `${values.staff.name} has been notified.`
          : (whyHidden ??
            (notify
              ? 'Providers can now see this shift. A notification will go out at the next digest run.'
              : 'Shift is live on the Open Shifts board. Notifications are muted for this publish.'))) +
          event,
        [{ text: 'OK', onPress: close }],
      );
    });

  const unpublish = () =>
    run(async () => {
      const answer = await unpublishShifts([shiftId]);
      const isHidden =
        answer.success &&
        (answer.unpublishedIds.includes(shiftId) || answer.skipped?.some(({ reason }) => isDraft(reason)));
      if (isHidden) {
        // Going back asks first if the form has unsaved changes.
        const leave = () => navigation.goBack();
        showAlert('Shift Unpublished', 'This shift is now a draft and hidden from providers.', [
          { text: 'OK', onPress: leave },
        ]);
      } else {
        const reason = 'This shift may already have a clocked-in provider.';
        showAlert(
          'Unpublish Failed',
          answer.success ? reason : explainError(new Error(answer.error), reason),
        );
      }
    });

  return {
    loaded,
    shift: known,
    values,
    /** See the `isGone` of `useForm`. */
    isGone: form.isGone,
    change,
    problem,
    /** Why providers won't see the shift once it is published. Null if they will, or if it is somebody's. */
    whyHidden,
    hasChanges,
    isActing,
    save,
    publish,
    unpublish,
  };
}

export const isDraft = (status = '') => status.toLowerCase() === 'unpublished';

export const isPublished = (status = '') => ['open', 'assigned', 'confirmed'].includes(status.toLowerCase());

/** Publishes a draft. Returns what went wrong, or null. */
async function publishDraft(shiftId: string, notify: boolean): Promise<string | null> {
  const answer = await publishShifts([shiftId], { notify });
  if (!answer.success) return explainError(new Error(answer.error), 'Please try again.');
  // The shift may be published already: by an earlier try whose answer got lost, or by somebody else.
  const isDone =
    answer.publishedIds.includes(shiftId) || answer.skipped?.some(({ reason }) => isPublished(reason));
  if (isDone) return null;
  const isStillDraft = answer.skipped?.some(({ reason }) => isDraft(reason));
  return isStillDraft ? 'This shift has no times yet.' : 'This shift is no longer a draft.';
}
