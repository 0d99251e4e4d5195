import { createResultSlot } from '@/lib/state/resultSlot';

import type { FieldResult } from './editorHandBack';

/** What the search picker answers. */
export interface SearchPickerItem {
  /** The legacy id of a venue, an event or a person, the hosted id of a project, or the abbreviation of a state. */
  id: string;
  name: string;
  subtitle?: string;
  /** The time zone of a venue. */
  timeZone?: string | null;
  /** The chat user id of a person. */
  userId?: string;
  role?: string;
  email?: string;
  /** Whether a restricted venue has this person on its list. */
  isAuthorized?: boolean;
}

export const searchResult = createResultSlot<FieldResult>();
export const consumePendingSearchResult = searchResult.consume;

/** What the venue editor leaves for the picker that opened it. */
export const createdVenue = createResultSlot<{ fieldKey: string; item: SearchPickerItem }>();

export function setPendingCreatedVenue(fieldKey: string, item: SearchPickerItem): void {
  createdVenue.set({ fieldKey, item });
}
