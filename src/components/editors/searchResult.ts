import { createResultSlot } from '@/lib/state/resultSlot';

import type { FieldResult } from './editorHandBack';

/** What the search picker answers. */
export interface SearchPickerItem {
  /** The legacy id, as far as the record has one; a state's abbreviation. */
  id: string;
  name: string;
  subtitle?: string;
  /** Of a venue. */
  timeZone?: string | null;
  /** Of a person: their chat user id. */
  userId?: string;
  role?: string;
  /** Of a person: whether a restricted venue has them on its list. */
  isAuthorized?: boolean;
}

export const searchResult = createResultSlot<FieldResult>();
export const consumePendingSearchResult = searchResult.consume;

/** What the venue editor leaves for the picker that opened it. */
export const createdVenue = createResultSlot<{ fieldKey: string; item: SearchPickerItem }>();

export function setPendingCreatedVenue(fieldKey: string, item: SearchPickerItem): void {
  createdVenue.set({ fieldKey, item });
}
