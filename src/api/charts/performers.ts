import type { AccountId } from '@/lib/ids';

export function collectPerformerIds(rows: { performed_by: string | null }[]): AccountId[] {
  return [...new Set(rows.flatMap(({ performed_by }) => performed_by || []))];
}

export function buildPerformerNameMap(
  users: { id: string; full_name: string | null }[],
): Map<AccountId, string> {
  return new Map(users.flatMap(({ id, full_name }) => (full_name ? [[id, full_name]] : [])));
}

export function resolvePerformerName(names: Map<AccountId, string>, performerId: unknown): string | null {
  return (typeof performerId === 'string' && names.get(performerId)) || null;
}
