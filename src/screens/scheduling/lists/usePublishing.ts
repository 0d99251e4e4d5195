/*
 * Publishes a venue's drafts after a confirmation. askToPublish shows the question, and its
 * "Publish" button starts the request, during which the venue's key stays in `running` for
 * isPublishing to find. One question can be open at a time for all venues, but several venues may
 * be publishing at once.
 */
import { useRef, useState } from 'react';

import type { UnpublishedVenueGroup } from '@/api/scheduling/shifts/drafts';
import { notOffered, publishShifts } from '@/api/shifts/publishing';
import { countOf } from '@/lib/text/countOf';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

/** Shows all drafts of a venue to providers, once the scheduler has agreed, and tells how many of them were skipped. */
export function usePublishing() {
  // Changed through functions below, since requests may overlap and each must work on the latest
  // list.
  const [running, setRunning] = useState<readonly string[]>([]);
  // A ref changes at once, whereas state would still be the old one for a second tap before the
  // next render.
  const isAsking = useRef(false);

  async function publish({ venueKey, venueName, shifts }: UnpublishedVenueGroup) {
    setRunning((keys) => [...keys, venueKey]);
    const result = await publishShifts(shifts.map(({ shiftId }) => shiftId));
    setRunning((keys) => keys.filter((key) => key !== venueKey));
    if (!result.success) {
      showAlert('Publish failed', explainError(new Error(result.error), 'Could not publish shifts.'));
    } else if (result.skipped?.length) {
      showAlert(
        'Not all shifts were published',
        `${result.skipped.length} of ${countOf(shifts.length, 'shift')} at ${venueName} skipped: already published, changed or deleted, or missing times.`,
      );
    }
  }

  return {
    isPublishing: ({ venueKey }: UnpublishedVenueGroup) => running.includes(venueKey),
    askToPublish(group: UnpublishedVenueGroup) {
      // A second tap must not ask, and publish, once more.
      if (isAsking.current) return;
      isAsking.current = true;
      // Both buttons call this, as askToPublish returns at once for as long as the ref is true.
      const answered = () => (isAsking.current = false);
      const drafts = countOf(group.shifts.length, 'unpublished shift');
      const question = `Publish ${drafts} at ${group.venueName}?`;
      showAlert('Publish all shifts', [question, notOffered(group.shifts)].filter(Boolean).join(' '), [
        { text: 'Cancel', style: 'cancel', onPress: answered },
        { text: 'Publish', onPress: () => (answered(), void publish(group)) },
      ]);
    },
  };
}
