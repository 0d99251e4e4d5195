import { useNavigation } from '@react-navigation/native';

import { searchResult, type SearchPickerItem } from '@/components/editors/searchResult';
import { useEditedRecord } from '@/components/editors/useEditedField';
import { EditableRow } from '@/components/fields/EditableRow';
import type { IconName } from '@/components/basics/Icon';

import { withState, withVenue, type EventPlace } from './eventPlace';

interface PlaceRowProps {
  place: EventPlace;
  onChange: (place: EventPlace) => void;
  /** Under which the picker hands its choice back. */
  fieldKey: string;
  placeholder: string;
  searchPlaceholder: string;
  icon: IconName;
  /** In place of its name alone, to say more about the value. */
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
  const { navigate } = useNavigation();
  const { state } = place;
  useEditedRecord<SearchPickerItem>(fieldKey, (venue) => onChange(withVenue(place, venue)), searchResult);
  return (
    <EditableRow
      {...row}
      label={label}
      value={place.venueName}
      onPress={() =>
        navigate('SearchPicker', {
          title: state ? `Select Venue in ${state}` : 'Select Venue',
          searchType: 'venue',
          fieldKey,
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
  const { navigate } = useNavigation();
  useEditedRecord<SearchPickerItem>(fieldKey, (state) => onChange(withState(place, state)), searchResult);
  return (
    <EditableRow
      {...row}
      label={label}
      value={place.state}
      onPress={() =>
        navigate('SearchPicker', {
          title: 'Select State',
          searchType: 'state',
          fieldKey,
          placeholder: searchPlaceholder,
        })
      }
    />
  );
}
