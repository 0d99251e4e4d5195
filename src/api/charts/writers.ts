import type { AccountId } from '@/lib/ids';

/** Who entered a record, and who has corrected it. */
export interface Writers {
  enteredBy: AccountId | null;
  /** Who corrected it last. */
  changedBy: AccountId | null;
  changedAt: string | null;
}

interface WrittenRow {
  entered_by: string | null;
  changed_by: string | null;
  changed_at: string | null;
}

export const writersOf = (row: WrittenRow): Writers => ({
  enteredBy: row.entered_by,
  changedBy: row.changed_by,
  changedAt: row.changed_at,
});
