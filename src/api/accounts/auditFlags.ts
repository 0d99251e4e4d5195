import type { LegacyUserId } from '@/lib/ids';
import { lookBeforeTelling } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** The rights to follow what other users do, and to use the tech support. Each is saved by itself. */
export const AUDIT_FLAGS = [
  {
    column: 'p_audit_review',
    label: 'Audit Review',
    hint: 'Can view the System Monitoring dashboard (live audit feed + gap findings).',
  },
  {
    column: 'p_audit_review_payload',
    label: 'Audit Review — Payload',
    hint: 'Additional access to read event payload bodies (push/email/export contents). Each read is itself audited.',
  },
  {
    column: 'p_tech_support',
    label: 'Tech Support',
    hint: 'Eligible for the AI tech-support chat surface (deferred — not yet built).',
  },
] as const;

export type AuditFlag = (typeof AUDIT_FLAGS)[number]['column'];

export interface AuditRights extends Record<AuditFlag, boolean> {
  /** The id of the user's hosted record. */
  id: string;
}

export const auditRights = (userId: LegacyUserId): Read<AuditRights> => ({
  name: ['accounts', 'audit', userId],
  async load() {
    const { data } = await getDataClient()
      .from('users')
      .select('id, p_audit_review, p_audit_review_payload, p_tech_support')
      .eq('bubble_user_id', userId)
      .limit(1)
      .maybeSingle()
      .throwOnError();
    if (!data?.id) throw new Error('No Supabase user record for this Bubble id (sync may be pending).');
    return {
      id: data.id,
      p_audit_review: data.p_audit_review ?? false,
      p_audit_review_payload: data.p_audit_review_payload ?? false,
      p_tech_support: data.p_tech_support ?? false,
    };
  },
});

export async function setAuditFlag(hostedId: string, flag: AuditFlag, isOn: boolean): Promise<void> {
  const unchanged: object = { p_audit_review: null, p_audit_review_payload: null, p_tech_support: null };
  const { data, error: failure } = await getDataClient().rpc('rpc_user_update_audit_flags', {
    p_user_id: hostedId,
    ...unchanged,
    [flag]: isOn,
  });
  if (failure) {
    // Each change is logged, so it isn't sent twice.
    if (!(await lookBeforeTelling(failure, () => isSet(hostedId, flag, isOn)))) throw failure;
    return changed('accounts');
  }
  const { ok, error } = (data ?? {}) as { ok?: boolean; error?: { message?: string } };
  if (!ok) throw new Error(error?.message ?? 'Update failed');
  changed('accounts');
}

async function isSet(hostedId: string, flag: AuditFlag, isOn: boolean): Promise<true | null> {
  const { data } = await getDataClient()
    .from('users')
    .select('p_audit_review, p_audit_review_payload, p_tech_support')
    .eq('id', hostedId)
    .single()
    .throwOnError();
  return (data[flag] ?? false) === isOn || null;
}
