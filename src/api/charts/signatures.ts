import type { Database } from '@sentrova/api';

import { randomUuid } from '@/lib/randomUuid';
import { getDataClient } from '@/services/supabaseData';

export type SignatureType = 'patient' | 'witness' | 'discharge' | 'suture_release';

export interface ChartSignature {
  id: string;
  sigType: SignatureType;
  signerName: string | null;
  /** "provider" when a provider signs in place of a witness. */
  signerRelation: string | null;
  /** The picture as a data address; null for a refusal to sign. */
  signatureData: string | null;
  signedAt: string;
  refusedToSign: boolean;
  refusedToSignReason: string | null;
  /** The text that was signed or refused, word by word. Old signatures don't tell. */
  statement: string | null;
}

export type SignatureFields = Pick<ChartSignature, 'sigType'> &
  Partial<Omit<ChartSignature, 'id' | 'sigType' | 'signedAt'>>;

export const toSignature = (
  row: Database['public']['Tables']['chart_signatures']['Row'],
): ChartSignature => ({
  id: row.id,
  sigType: row.sig_type as SignatureType,
  signerName: row.signer_name,
  signerRelation: row.signer_relation,
  signatureData: row.signature_data,
  signedAt: row.signed_at,
  refusedToSign: row.refused_to_sign,
  refusedToSignReason: row.refused_to_sign_reason,
  statement: row.statement,
});

/** The oldest first. */
export async function fetchSignaturesForChart(chartId: string): Promise<ChartSignature[]> {
  const { data } = await getDataClient()
    .from('chart_signatures')
    .select('*')
    .eq('chart_id', chartId)
    .order('signed_at')
    .throwOnError();
  return data.map(toSignature);
}

/** The form makes the id once: sent again, it stays one signature. */
export async function addSignature(
  chartId: string,
  fields: SignatureFields,
  id = randomUuid(),
): Promise<{ id: string }> {
  const row = {
    id,
    chart_id: chartId,
    sig_type: fields.sigType,
    signer_name: fields.signerName ?? null,
    signer_relation: fields.signerRelation ?? null,
    signature_data: fields.signatureData ?? null,
    refused_to_sign: fields.refusedToSign ?? false,
    refused_to_sign_reason: fields.refusedToSignReason ?? null,
    statement: fields.statement ?? null,
  };
  await getDataClient()
    .from('chart_signatures')
    .upsert(row, { onConflict: 'id', ignoreDuplicates: true })
    .throwOnError();
  return { id };
}
