/*
 * Merges the areas' tables into one map and finds in it the kind that fits a notification best.
 * The types of kind names and payload fields derive from the same object, so a new entry in a
 * table widens them too.
 */
import { callKinds } from './calls';
import { chartKinds } from './charts';
import { chatKinds } from './chat';
import { dispatchKinds } from './dispatch';
import { feedKinds } from './feed';
import type { Kind } from './kind';
import { officeKinds } from './office';
import { opsTaskKinds } from './opsTasks';
import { shiftKinds } from './shifts';
import { smsKinds } from './sms';
import { surveyKinds } from './surveys';
import { trainingKinds } from './trainings';
import { travelKinds } from './travel';
import { uniformKinds } from './uniforms';

const all = {
  ...callKinds,
  ...chartKinds,
  ...chatKinds,
  ...dispatchKinds,
  ...feedKinds,
  ...officeKinds,
  ...opsTaskKinds,
  ...shiftKinds,
  ...smsKinds,
  ...surveyKinds,
  ...trainingKinds,
  ...travelKinds,
  ...uniformKinds,
};

export type KindName = keyof typeof all;
export type FieldOf<Name extends KindName> = (typeof all)[Name]['fields'][number];
export type PayloadField = 'type' | 'subtype' | 'screen' | FieldOf<KindName>;

type AnyKind = Kind<PayloadField>;

/**
 * A Map finds nothing under names that a plain object inherits, such as "constructor".
 */
export const notificationKinds: ReadonlyMap<string, AnyKind> = new Map<string, AnyKind>(Object.entries(all));

/** Finds the kind of a notification. A push doesn't say its category, so its type is used as one. */
export function kindOf(
  { type = '', subtype = '' }: { type?: string; subtype?: string },
  category = type,
): AnyKind | undefined {
  // From the most exact name to the broadest: "feed" with "like" finds "feed/like", but with an
  // unknown subtype it finds "feed".
  const names = [`${type}/${subtype}`, type, `${category}/${subtype}`, category];
  return names.map((name) => notificationKinds.get(name)).find(Boolean);
}
