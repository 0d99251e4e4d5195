/*
 * Describes each type of task in one table, and derives from it the labels, icons, colors, titles,
 * summaries and the check of a filled-in form. Callers pass a type's key, and the details that a
 * user typed in are put into the table's templates by name. A name in braces must therefore equal
 * the key of a field of the same type, or the text stays empty there. The lookups for display
 * accept any string and fall back to neutral looks, while titleFor and areDetailsComplete need a
 * known key. Statuses have a table of their own, with the same kind of fallback.
 */
import type Ionicons from '@expo/vector-icons/Ionicons';

type IconName = keyof typeof Ionicons.glyphMap;

/** The jobs that somebody at an event must pick up and finish. */
export const TASK_TYPES = {
  restock: {
    label: 'Restock',
    shortLabel: 'Restock',
    icon: 'cube-outline',
    color: '#3B82F6',
    summary: '{location} — {items}',
    titles: ['Restock: {location}', 'Restock Request'],
    fields: [
      field('location', 'Location / Tent', 'e.g. Medical Tent A', 'location-outline', 'required'),
      field('items', 'Items Needed', 'e.g. Bandages, gauze, saline', 'list-outline', 'long'),
    ],
  },
  unit_restock: {
    label: 'Unit Restock',
    shortLabel: 'Unit Restock',
    icon: 'radio-outline',
    color: '#8B5CF6',
    summary: '{unit_name} @ {meet_location} — {items}',
    titles: ['Unit Restock: {unit_name}', 'Unit Restock'],
    fields: [
      field('unit_name', 'Unit', 'e.g. R-25', 'car-outline', 'required'),
      field('meet_location', 'Meet Location', 'Where to deliver', 'location-outline'),
      field('items', 'Items Needed', 'e.g. Radio batteries, gloves', 'list-outline', 'long'),
    ],
  },
  staff_shuttle: {
    label: 'Staff Shuttle',
    shortLabel: 'Shuttle',
    icon: 'car-outline',
    color: '#F59E0B',
    summary: '{origin} → {destination}',
    titles: ['Shuttle: {origin} → {destination}', 'Staff Shuttle'],
    fields: [
      field('origin', 'Pickup Location', 'e.g. Gate 3', 'location-outline', 'required'),
      field('destination', 'Destination', 'e.g. Medical Tent B', 'navigate-outline', 'required'),
      field('passenger_notes', 'Passenger / Notes', 'Name or details', 'person-outline'),
    ],
  },
  equipment_delivery: {
    label: 'Equipment Delivery',
    shortLabel: 'Delivery',
    icon: 'build-outline',
    color: '#10B981',
    summary: '→ {destination}: {equipment_notes}',
    titles: ['Delivery: {destination}', 'Equipment Delivery'],
    fields: [
      field('destination', 'Destination', 'Where to deliver', 'navigate-outline', 'required'),
      field('equipment_notes', 'Equipment Details', 'What needs delivering', 'cube-outline', 'long'),
    ],
  },
  forward_triage: {
    label: 'Forward Triage',
    shortLabel: 'Fwd Triage',
    icon: 'medkit-outline',
    color: '#EF4444',
    summary: 'Stage: {stage}',
    titles: ['Fwd Triage: {stage}', 'Forward Triage'],
    fields: [field('stage', 'Stage / Location', 'e.g. Main Stage', 'location-outline', 'required')],
  },
  patient_shuttle: {
    label: 'Patient Shuttle',
    shortLabel: 'Pt Shuttle',
    icon: 'accessibility-outline',
    color: '#EC4899',
    summary: '{pickup_location} → {dropoff_location}',
    titles: ['Pt Shuttle: {pickup_location} → {dropoff_location}', 'Patient Shuttle'],
    fields: [
      field('pickup_location', 'Pickup Location', 'e.g. Main Stage medical', 'location-outline', 'required'),
      field('dropoff_location', 'Drop-off Location', 'e.g. Hospital tent', 'medkit-outline', 'required'),
    ],
  },
  other: {
    label: 'Other',
    shortLabel: 'Other',
    icon: 'ellipsis-horizontal-circle-outline',
    color: '#6B7280',
    summary: '{description}',
    titles: ['{description}', 'Other Task'],
    fields: [
      field('description', 'Description', 'Describe the task', 'document-text-outline', 'required', 'long'),
    ],
  },
} as const satisfies Record<string, TaskType>;

export type TaskTypeKey = keyof typeof TASK_TYPES;
/**
 * Object.keys is typed as string[], hence the cast. The keys come in the order in which the table
 * lists them, from restock to other.
 */
export const TASK_TYPE_KEYS = Object.keys(TASK_TYPES) as TaskTypeKey[];

interface TaskType {
  label: string;
  /** Where there is little room. */
  shortLabel: string;
  icon: IconName;
  color: string;
  /** Names in braces are replaced by the task's details. */
  summary: string;
  /** A title with the task's details, and one for tasks without them. */
  titles: readonly [string, string];
  fields: readonly TaskField[];
}

export interface TaskField {
  key: string;
  label: string;
  placeholder: string;
  icon: IconName;
  isRequired: boolean;
  hasSeveralLines: boolean;
}

type Details = Partial<Record<string, string>>;

/**
 * Looks only at the table's own keys. Without hasOwn, a key such as "constructor" would find a
 * member that every object inherits, and the fallbacks of the callers wouldn't apply.
 */
const typeOf = (key: string): TaskType | undefined =>
  Object.hasOwn(TASK_TYPES, key) ? TASK_TYPES[key as TaskTypeKey] : undefined;

export const formatTaskType = (key: string): string => typeOf(key)?.label ?? key;
export const getTaskTypeIcon = (key: string): IconName => typeOf(key)?.icon ?? 'help-circle-outline';
export const getTaskTypeColor = (key: string): string => typeOf(key)?.color ?? '#6B7280';

/** What a task is about, in one line. */
export function getTaskDetailSummary(task: { task_type: string; details: Details | null }): string {
  // An unknown type has an empty template and so an empty summary. Without details, the names in
  // the template become empty but the text between them stays.
  return fill(typeOf(task.task_type)?.summary ?? '', task.details ?? {});
}

const MAX_DESCRIPTION_IN_TITLE = 40;

/** What a task is called when nobody has given it a title. */
export function titleFor(type: TaskTypeKey, details: Details): string {
  const [full, bare] = TASK_TYPES[type].titles;
  // The full title needs a non-empty value for each name in it, so that no title reads "Restock: "
  // with nothing behind it. A shuttle with an origin but no destination is called "Staff Shuttle".
  const isFull = namesIn(full).every((name) => details[name]);
  if (!isFull) return bare;
  // The title of the type other is the description itself, which may be long, so it is cut to 40
  // characters. The assertion holds because isFull has just found a description.
  return type === 'other' ? details.description!.slice(0, MAX_DESCRIPTION_IN_TITLE) : fill(full, details);
}

export function areDetailsComplete(type: TaskTypeKey, details: Details): boolean {
  // An empty string counts as missing. Optional fields never hold a task back: a restock with a
  // location is complete without items.
  return TASK_TYPES[type].fields.every(({ key, isRequired }) => !isRequired || details[key]);
}

/**
 * The global flag is needed by matchAll, which throws without it, and lets replace fill in every
 * name. Neither leaves a position behind in this shared expression that could disturb the next
 * use.
 */
const NAME = /\{(\w+)\}/g;
const namesIn = (format: string) => [...format.matchAll(NAME)].map(([, name]) => name!);
const fill = (format: string, details: Details) =>
  format.replace(NAME, (_, name: string) => details[name] ?? '');

/**
 * Must stay a function declaration: TASK_TYPES calls it while the module loads, above this point,
 * which works only because declarations are hoisted. The traits may come in any order or be left
 * out, which makes a field optional and one line high.
 */
function field(
  key: string,
  label: string,
  placeholder: string,
  icon: IconName,
  ...traits: ('required' | 'long')[]
): TaskField {
  return {
    key,
    label,
    placeholder,
    icon,
    isRequired: traits.includes('required'),
    hasSeveralLines: traits.includes('long'),
  };
}

export const TASK_STATUS_COLORS = {
  open: '#3B82F6',
  claimed: '#F59E0B',
  inProgress: '#8B5CF6',
  completed: '#10B981',
  cancelled: '#6B7280',
  actionClaim: '#3B82F6',
  actionStart: '#8B5CF6',
  actionCancel: '#EF4444',
  actionComplete: '#10B981',
  actionReopen: '#F59E0B',
} as const;

/**
 * Keyed by the status as tasks carry it, so in_progress here leads to the color named inProgress.
 */
const STATUSES: Record<string, { label: string; color: string }> = {
  open: { label: 'Open', color: TASK_STATUS_COLORS.open },
  claimed: { label: 'Claimed', color: TASK_STATUS_COLORS.claimed },
  in_progress: { label: 'In Progress', color: TASK_STATUS_COLORS.inProgress },
  completed: { label: 'Completed', color: TASK_STATUS_COLORS.completed },
  cancelled: { label: 'Cancelled', color: TASK_STATUS_COLORS.cancelled },
};

export function statusLooks(status: string): { label: string; color: string } {
  // A status that the table doesn't have is shown by its raw name in gray.
  return (Object.hasOwn(STATUSES, status) && STATUSES[status]) || { label: status, color: '#6B7280' };
}
