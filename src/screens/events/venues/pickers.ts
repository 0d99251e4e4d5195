import type { LocationSuggestion } from '@/api/venues/addressSearch';
import { textResult, type FieldResult } from '@/components/editors/editorHandBack';
import { asJson, asText, type Picker } from '@/components/editors/pickers';
import { createResultSlot } from '@/lib/state/resultSlot';

export const locationPicker: Picker<'LocationPicker', LocationSuggestion> = {
  route: 'LocationPicker',
  slot: createResultSlot<FieldResult>(),
  ...asJson(({ primary }) => typeof primary === 'string'),
};

export const venueTypePicker: Picker<'VenueTypePicker', string> = {
  route: 'VenueTypePicker',
  slot: textResult,
  ...asText,
};
