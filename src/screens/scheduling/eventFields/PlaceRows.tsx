import { searchPicker } from '@/components/editors/pickers';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import type { IconName } from '@/components/basics/Icon';

import { withState, withVenue, type EventPlace } from './eventPlace';

interface PlaceRowProps {
  place: EventPlace;
  onChange: (place: EventPlace) => void;
  /** The key under which the picker returns the choice. */
  fieldKey: string;
  placeholder: string;
  searchPlaceholder: string;
  icon: IconName;
  /** Replaces the field's usual name, to say more about the value. */
  label?: string;
}

/** The event's venue; a tap opens the search, among those of the state if one is chosen. */
export function VenueRow({
  place,
  onChange,
  fieldKey,
  searchPlaceholder,
  label = 'Venue',
  ...row
}: PlaceRowProps) {
  const { state } = place;
  const pick = usePicker(searchPicker, fieldKey, (venue) => onChange(withVenue(place, venue)));
  return (
    <EditableRow
      {...row}
      label={label}
      value={place.venueName}
      onPress={() =>
        pick({
          title: state ? `Select Venue in ${state}` : 'Select Venue',
          searchType: 'venue',
          placeholder: searchPlaceholder,
          filterState: state || undefined,
        })
      }
    />
  );
}

export function StateRow({
  place,
  onChange,
  fieldKey,
  searchPlaceholder,
  label = 'State',
  ...row
}: PlaceRowProps) {
  const pick = usePicker(searchPicker, fieldKey, (state) => onChange(withState(place, state)));
  return (
    <EditableRow
      {...row}
      label={label}
      value={place.state}
      onPress={() =>
        pick({
          title: 'Select State',
          searchType: 'state',
          placeholder: searchPlaceholder,
        })
      }
    />
  );
}
