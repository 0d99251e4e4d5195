import { addVenueAuthorizedUser, venueRestriction } from '@/api/venues/restriction';
import type { SearchPickerItem } from '@/components/editors/searchResult';
import { useLoaded } from '@/contexts/data/useLoaded';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import { staffItem } from './searches';

/** A venue that takes only the people on its list. */
export interface RestrictedVenue {
  venueId: string;
  name: string;
  staff: SearchPickerItem[];
}

/**
 * `venue` is undefined until it is known, and null if no venue is given or it takes everybody. If loading has failed,
 * `retry` tries again.
 */
export function useRestrictedVenue(venueId: string | undefined) {
  const { data, failed, refresh } = useLoaded(venueId ? venueRestriction(venueId) : null);
  const retry = failed ? refresh : undefined;
  if (!venueId) return { venue: null, retry };
  if (!data) return { venue: data, retry };
  const staff = data.staff.map((person) => staffItem(person, true));
  return { venue: { venueId, name: data.venueName, staff }, retry };
}

/** Asks before somebody is assigned who isn't on the venue's list. */
export function offerToAuthorize(
  venue: RestrictedVenue,
  person: SearchPickerItem,
  assign: (person: SearchPickerItem) => void,
): void {
  async function addAndAssign() {
    if (person.userId) {
      await addVenueAuthorizedUser(venue.venueId, person.userId).catch((error) => {
        console.warn('[SearchPicker] addVenueAuthorizedUser failed', messageOf(error));
        showAlert('Not added to the list', `${person.name || 'This person'} is chosen for this shift only.`);
      });
    }
    assign(person);
  }

  showAlert(
    venue.name ? `Restricted venue — ${venue.name}` : 'Restricted venue',
    `${person.name || 'This person'} isn’t on the authorized list for this venue${venue.name && ` (${venue.name})`}. ` +
      'Would you like to add them so they’re eligible for future shifts here too?',
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Assign just this shift', onPress: () => assign(person) },
      { text: 'Assign & add to list', onPress: () => void addAndAssign() },
    ],
  );
}
