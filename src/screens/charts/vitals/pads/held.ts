import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';

import { VITAL_TILES, type VitalField, type VitalTile } from '../vitalTiles';
import { afterKey, isWholePressure, type Key } from './keys';

/** Two taps on "Next" within this time are a double tap. */
const DOUBLE_TAP_MS = 500;
/** Nobody sees a new vital sign and taps on a choice there any sooner. */
const SIGHT_MS = 200;

/** What the pad holds. */
export interface Held {
  /** The form's values as they were when the pad was opened. */
  before: VitalFormParams;
  /** What was entered since. Only this goes back to the form. */
  entered: VitalFormParams;
  /** The value that the keys change. It also tells which vital sign shows. */
  field: VitalField;
  /** The keys have moved on to the diastolic value automatically. The next digit begins it anew. */
  hasMovedOn: boolean;
  /** When "Next" was tapped. Undefined once something is entered. */
  nextAt?: number;
  /** The pad is about to close. */
  isDone: boolean;
}

/** What somebody does on the pad. `at` is when the finger did it, not when a busy phone gets to it. */
export type Act =
  | { does: 'key'; key: Key }
  /** A choice or a dragged value. */
  | { does: 'set'; field: VitalField; text: string; at: number }
  /** "Systolic" or "Diastolic". */
  | { does: 'turn'; field: VitalField }
  | { does: 'next'; at: number }
  | { does: 'done' };

export const opened = (tile: VitalTile, before: VitalFormParams): Held => ({
  before,
  entered: {},
  field: firstField(tile),
  hasMovedOn: false,
  isDone: false,
});

export const textsIn = ({ before, entered }: Held): VitalFormParams => ({ ...before, ...entered });

export const tileOf = (field: VitalField): VitalTile =>
  VITAL_TILES.find(({ fields }) => Object.values(fields).includes(field))!;

/** The next vital sign that has no value yet. */
export function nextTile(held: Held): VitalTile | undefined {
  const later = VITAL_TILES.slice(VITAL_TILES.indexOf(tileOf(held.field)) + 1);
  return later.find(({ getValue }) => !getValue(textsIn(held)));
}

/** What the pad holds after somebody has done something. All that is done there goes through here, in its order. */
export function afterAct(held: Held, act: Act): Held {
  if (held.isDone) return held;
  switch (act.does) {
    case 'key':
      return typed(held, act.key);
    case 'set': {
      const isNew = textsIn(held)[act.field] !== act.text;
      return isNew && isShown(held, act.field) && !isSoonAfterNext(held, act.at, SIGHT_MS)
        ? entered(held, act.field, act.text)
        : held;
    }
    case 'turn':
      return isShown(held, act.field) ? { ...held, field: act.field } : held;
    case 'next': {
      if (isSoonAfterNext(held, act.at, DOUBLE_TAP_MS)) return held;
      const next = nextTile(held);
      return next
        ? { ...held, field: firstField(next), hasMovedOn: false, nextAt: act.at }
        : { ...held, isDone: true };
    }
    case 'done':
      return { ...held, isDone: true };
  }
}

/**
 * A systolic value that is complete hands the keys to the diastolic one. Whoever takes something back right after that means
 * the systolic value, unless there is an old diastolic one.
 */
function typed(held: Held, key: Key): Held {
  const { hasMovedOn } = held;
  const takesBack = hasMovedOn && (key === '⌫' || key === 'C') && !textsIn(held)._diastolic;
  const field = takesBack ? '_systolic' : held.field;
  const { decimal } = tileOf(field);
  if (key === '.' && !decimal) return held;
  const beginsAnew = hasMovedOn && field === '_diastolic' && key !== '⌫';
  const before = beginsAnew ? '' : (textsIn(held)[field] ?? '');
  const text = afterKey(before, key, decimal);
  const isComplete = field === '_systolic' && text.length > before.length && isWholePressure(text);
  return {
    ...entered(held, field, text),
    field: isComplete ? '_diastolic' : field,
    hasMovedOn: isComplete,
  };
}

const firstField = ({ fields }: VitalTile): VitalField => Object.values(fields)[0]!;

const entered = (held: Held, field: VitalField, text: string): Held => ({
  ...held,
  entered: { ...held.entered, [field]: text },
  nextAt: undefined,
});

/** A busy phone may still show the vital sign before. */
const isShown = (held: Held, field: VitalField) => tileOf(field) === tileOf(held.field);

/** Keyboards and screen readers press without a touch, so the last touch may be the one before "Next". */
const isSoonAfterNext = ({ nextAt = Infinity }: Held, at: number, ms: number) =>
  at > nextAt && at < nextAt + ms;
