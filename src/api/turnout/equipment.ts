/*
 * Turns a crew member's turnout into the forms and lists that describe their equipment. The stored
 * turnout becomes a form with no nulls, against which entered values are compared to find what
 * must be sent. Other functions put a form or a turnout into labelled items: for a last look, as
 * short chips, or as things to give back. They share one pattern: a list in which missing things
 * leave an empty value, filtered out at the end. The tables of choices supply stored values,
 * labels and icons.
 */
import type { CrewTurnout, ReturnableItem } from './turnouts';

/** What the steps of a turnout fill in. An empty text means none. */
export interface TurnoutFormData {
  radioNumber: string;
  radioAttachment: string;
  medicalBag: boolean;
  aed: boolean;
  wheelchair: boolean;
  narcoticsKit: boolean;
  vehicleId: string;
  careLevel: string;
  transportCapability: string;
}

/**
 * "none" is a choice of its own, while an empty text in the form means that nothing was chosen.
 */
export const RADIO_ATTACHMENTS = [
  { value: 'speaker_mic', label: 'Speaker Mic', icon: 'mic-outline' },
  { value: 'surveillance_kit', label: 'Surveillance Kit', icon: 'ear-outline' },
  { value: 'none', label: 'None', icon: 'remove-circle-outline' },
] as const;

/**
 * Each `field` must be a key of both the form and the held turnout, since both are indexed with
 * it. `as const` keeps the names exact enough for that.
 */
export const MEDICAL_EQUIPMENT = [
  { field: 'medicalBag', label: 'Medical Bag', shortLabel: 'Bag', icon: 'medkit-outline' },
  { field: 'aed', label: 'AED', shortLabel: 'AED', icon: 'heart-outline' },
  { field: 'wheelchair', label: 'Wheelchair', shortLabel: 'Chair', icon: 'accessibility-outline' },
] as const;

export const CARE_LEVELS = [
  { value: 'ALS', label: 'ALS', icon: 'pulse-outline' },
  { value: 'BLS', label: 'BLS', icon: 'fitness-outline' },
] as const;

export const TRANSPORT_CAPABILITIES = [
  { value: 'supine_capable', label: 'Supine Capable', shortLabel: 'Supine', icon: 'bed-outline' },
  { value: 'seated_only', label: 'Seated Only', shortLabel: 'Seated Only', icon: 'car-outline' },
] as const;

/** The form with what somebody has now, or an empty one. */
export function formOf(held: CrewTurnout | null | undefined): TurnoutFormData {
  // Null and undefined become an empty text or false, so a value that was never set equals an
  // untouched field.
  return {
    radioNumber: held?.radioNumber ?? '',
    radioAttachment: held?.radioAttachment ?? '',
    medicalBag: held?.medicalBag ?? false,
    aed: held?.aed ?? false,
    wheelchair: held?.wheelchair ?? false,
    narcoticsKit: held?.narcoticsKit ?? false,
    vehicleId: held?.vehicleId ?? '',
    careLevel: held?.careLevel ?? '',
    transportCapability: held?.transportCapability ?? '',
  };
}

/** The entered fields that differ from what the person has. Once all was returned, everything entered goes out anew. */
export function changesOf(
  entered: Partial<TurnoutFormData>,
  held: CrewTurnout | null | undefined,
): Partial<TurnoutFormData> {
  // Comparing with the filled form rather than with `held` keeps an empty field from counting as a
  // change from null.
  const before = formOf(held);
  const isBack = held?.status === 'returned';
  const fields = Object.entries(entered) as [keyof TurnoutFormData, string | boolean][];
  // Fields absent from `entered` are never part of the result. If a wheelchair is held and entered
  // again, nothing goes out; if the turnout was returned, `wheelchair: true` goes out although it
  // is equal. Empty texts and false go out only where they differ.
  return Object.fromEntries(fields.filter(([field, value]) => value !== before[field] || (isBack && value)));
}

type ItemIcon =
  (typeof MEDICAL_EQUIPMENT)[number]['icon'] | 'radio-outline' | 'flask-outline' | 'car-outline';

export interface EquipmentItem {
  icon: ItemIcon;
  label: string;
  detail?: string;
}

/** The form in words, for a last look. */
export function reviewOf(form: TurnoutFormData, witnessName: string | null | undefined): EquipmentItem[] {
  // An empty or unknown value finds nothing, and its label is then left out.
  const attachment = RADIO_ATTACHMENTS.find(({ value }) => value === form.radioAttachment);
  const transport = TRANSPORT_CAPABILITIES.find(({ value }) => value === form.transportCapability);
  // Each absent thing leaves false in its place, which keeps the order fixed. Radio "12" with a
  // speaker mic reads "12 — Speaker Mic", and with "none" just "12". A vehicle with ALS and seated
  // transport gets "ALS · Seated Only"; with neither, its detail is undefined rather than an empty
  // text.
  const items: (EquipmentItem | false)[] = [
    form.radioNumber.trim() !== '' && {
      icon: 'radio-outline',
      label: 'Radio',
      detail: [form.radioNumber, attachment?.value !== 'none' && attachment?.label]
        .filter(Boolean)
        .join(' — '),
    },
    ...MEDICAL_EQUIPMENT.map(({ field, label, icon }) => form[field] && { icon, label }),
    form.narcoticsKit && {
      icon: 'flask-outline',
      label: 'Narcotics Kit',
      detail: witnessName ? `Witness: ${witnessName}` : undefined,
    },
    form.vehicleId.trim() !== '' && {
      icon: 'car-outline',
      label: `Vehicle: ${form.vehicleId}`,
      detail: [form.careLevel, transport?.shortLabel].filter(Boolean).join(' · ') || undefined,
    },
  ];
  return items.filter((item) => item !== false);
}

/** A few words for each thing that somebody carries. */
export function chipsOf(held: CrewTurnout): EquipmentItem[] {
  // `&&` passes on whatever is falsy, so an empty text, null or false may stand here for a thing
  // that isn't held. The status of the turnout isn't looked at.
  const items: (EquipmentItem | false | '' | null)[] = [
    held.radioNumber && { icon: 'radio-outline', label: held.radioNumber },
    ...MEDICAL_EQUIPMENT.map(({ field, shortLabel, icon }) => held[field] && { icon, label: shortLabel }),
    held.narcoticsKit && { icon: 'flask-outline', label: 'Narcs' },
    held.vehicleId && { icon: 'car-outline', label: held.vehicleId },
  ];
  // The type predicate is written out because `Boolean(item)` alone doesn't narrow the type.
  return items.filter((item): item is EquipmentItem => Boolean(item));
}

interface Returnable extends EquipmentItem {
  /**
   * Names the item in the spelling of `ReturnableItem`, which differs from the form's fields:
   * `medicalBag` is "medical_bag".
   */
  key: ReturnableItem;
}

/** What somebody can give back. The vehicle goes to the next crew as it is. */
export function returnablesOf(held: CrewTurnout): Returnable[] {
  // The radio's attachment gets no entry of its own.
  const items: (Returnable | false | '' | null)[] = [
    held.radioNumber && {
      key: 'radio_number',
      icon: 'radio-outline',
      label: `Radio ${held.radioNumber}`.trim(),
    },
    held.medicalBag && { key: 'medical_bag', icon: 'medkit-outline', label: 'Medical Bag' },
    held.aed && { key: 'aed', icon: 'heart-outline', label: 'AED' },
    held.wheelchair && { key: 'wheelchair', icon: 'accessibility-outline', label: 'Wheelchair' },
    held.narcoticsKit && { key: 'narcotics_kit', icon: 'flask-outline', label: 'Narcotics Kit' },
  ];
  return items.filter((item): item is Returnable => Boolean(item));
}
