import { changedFields } from '@/lib/changedFields';
import type { AccountId } from '@/lib/ids';

import type { Step, UnsentEntry } from './unsentEntry';

/** How it waited on phones before it was sent step by step. */
interface FormerEntry extends Pick<Step, 'team'> {
  isCorrection: boolean;
  fields: object;
  /** How it was sent last. */
  sent?: object;
  was?: object;
  performedBy?: AccountId | null;
  performerName?: string | null;
}

export function inSteps(kept: UnsentEntry | FormerEntry): UnsentEntry {
  if ('steps' in kept) return kept;
  const { isCorrection, fields, sent, was, team, performedBy, performerName, ...entry } = kept;
  const giver = performedBy === undefined ? {} : { performedBy, performerName };
  const first: Step = {
    act: isCorrection ? 'correct' : 'create',
    fields: { ...(sent ?? fields), ...giver },
    was,
    team,
    isSent: sent !== undefined,
  };
  // Who gave it may have been another at first.
  const since = sent && { ...changedFields(sent, fields), ...giver };
  const isChanged = since && Object.keys(since).length > 0;
  const next: Step = { act: 'correct', fields: since ?? {}, was: { ...was, ...sent }, team: [] };
  return { ...entry, steps: isChanged ? [first, next] : [first] } as unknown as UnsentEntry;
}
