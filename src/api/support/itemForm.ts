import type { SupportItem } from './items';
import { isGateable, requiredFlagsOf, requiredLevelOf, type GateableFlag } from './manual';
import type { SupportSection } from './sections';

/** An item while it is being edited, with the fields of all sections. */
export interface SupportItemFormValues {
  title: string;
  subtitle: string;
  body: string;
  active: boolean;

  phone: string;
  availability: string;
  canCall: boolean;
  canText: boolean;
  linkedUserId: string;
  linkedName: string;
  linkedPhotoUrl: string;

  contactMethod: string;
  contactValue: string;
  hours: string;
  bestFor: string;

  url: string;
  category: string;

  steps: string;
  whoToCall: string;

  manualChapter: string;
  manualRequiredLevel: number;
  manualRequiredFlags: GateableFlag[];
  manualTags: string;
}

export function itemToForm(
  item: Pick<SupportItem, 'title' | 'subtitle' | 'body' | 'active' | 'metadata'>,
): SupportItemFormValues {
  const { metadata } = item;
  const text = (key: string, otherwise = '') => {
    const value = metadata[key];
    return typeof value === 'string' ? value : otherwise;
  };
  const lines = (key: string, separator: string) => {
    const value = metadata[key];
    return Array.isArray(value) ? value.join(separator) : '';
  };
  return {
    title: item.title,
    subtitle: item.subtitle ?? '',
    body: item.body ?? '',
    active: item.active,

    phone: text('phone'),
    availability: text('availability'),
    canCall: metadata.canCall !== false,
    canText: metadata.canText === true,
    linkedUserId: text('supabaseUserId'),
    linkedName: text('linkedName'),
    linkedPhotoUrl: text('linkedPhotoUrl'),

    contactMethod: text('contactMethod', 'phone'),
    contactValue: text('contactValue'),
    hours: text('hours'),
    bestFor: lines('bestFor', ', '),

    url: text('url'),
    category: text('category'),

    steps: lines('steps', '\n'),
    whoToCall: text('whoToCall'),

    manualChapter: text('chapter', 'getting-started'),
    manualRequiredLevel: requiredLevelOf(item),
    manualRequiredFlags: requiredFlagsOf(item).filter(isGateable),
    manualTags: lines('tags', ', '),
  };
}

export const EMPTY_ITEM = itemToForm({ title: '', subtitle: null, body: null, active: true, metadata: {} });

/** What is stored of the section's own fields. What the form doesn't show, such as a contact's time zone, stays. */
export function buildMetadata(
  section: SupportSection,
  values: SupportItemFormValues,
  stored: Record<string, unknown> = {},
): Record<string, unknown> {
  switch (section) {
    case 'contacts': {
      const { supabaseUserId: _id, linkedName: _name, linkedPhotoUrl: _photo, ...kept } = stored;
      const { linkedUserId, linkedName, linkedPhotoUrl } = values;
      // The contact has a new account, so the former one isn't linked again if its owner comes back.
      if (linkedUserId) delete kept.awayUserId;
      return {
        ...kept,
        phone: values.phone.trim(),
        canCall: values.canCall,
        canText: values.canText,
        availability: values.availability.trim(),
        ...(linkedUserId && { supabaseUserId: linkedUserId, linkedName }),
        ...(linkedUserId && linkedPhotoUrl && { linkedPhotoUrl }),
      };
    }
    case 'departments':
      return {
        ...stored,
        contactMethod: values.contactMethod,
        contactValue: values.contactValue.trim(),
        hours: values.hours.trim(),
        bestFor: piecesOf(values.bestFor, ','),
      };
    case 'policies':
      return { ...stored, url: values.url.trim(), category: values.category.trim() };
    case 'escalation':
      return { ...stored, steps: piecesOf(values.steps, '\n'), whoToCall: values.whoToCall.trim() };
    case 'manual': {
      // A permission that this app doesn't know keeps its article hidden.
      const unknown = requiredFlagsOf({ metadata: stored }).filter((flag) => !isGateable(flag));
      return {
        ...stored,
        chapter: values.manualChapter,
        requiredLevel: values.manualRequiredLevel,
        requiredFlags: [...values.manualRequiredFlags, ...unknown],
        tags: piecesOf(values.manualTags, ','),
      };
    }
    default:
      return stored;
  }
}

function piecesOf(text: string, separator: string): string[] {
  return text
    .split(separator)
    .map((piece) => piece.trim())
    .filter(Boolean);
}
