import type { Database } from '@sentrova/api';

import type { AccountId } from '@/lib/ids';
import { SUPABASE_URL } from '@/services/config';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

type Tables = Database['public']['Tables'];
type InserviceRow = Tables['reference_inservices']['Row'];
type SectionRow = Tables['reference_inservice_sections']['Row'];
type CompletionRow = Tables['reference_inservice_completions']['Row'];

/** A document that crews read and sign. */
export interface ReferenceInservice {
  id: string;
  slug: string;
  title: string;
  description?: string;
  version: string;
  active: boolean;
  pdfUrl?: string;
  createdAt: string;
}

export interface InserviceSection {
  id: string;
  inserviceId: string;
  sortOrder: number;
  title: string;
  /** One item on each line. */
  content: string;
  keyPoint?: string;
  icon?: string;
}

export interface InserviceDetail {
  inservice: ReferenceInservice;
  sections: InserviceSection[];
}

/** One version of a document that somebody has signed. */
export interface InserviceCompletion {
  id: string;
  userId: AccountId;
  inserviceId: string;
  version: string;
  /** "completed_provider_signed", "awaiting_supervisor_signoff" or "fully_signed". */
  status: string;
  providerName: string;
  certificationLevel: string;
  completedAt: string;
  signatureData?: string;
  supervisorName?: string;
  supervisorSignedAt?: string;
  inservice?: ReferenceInservice;
}

const TOPIC = 'inservices';

export interface InserviceShelf {
  documents: ReferenceInservice[];
  records: InserviceCompletion[];
}

/** What there is to read, and what the signed-in user has signed. */
export const inserviceShelf: Read<InserviceShelf> = {
  name: [TOPIC],
  async load() {
    const [documents, records] = await Promise.all([listReferenceInservices(), listMyInserviceRecords()]);
    return { documents, records };
  },
  isKept: true,
};

export const inserviceDetail = (slug: string): Read<InserviceDetail | null> => ({
  name: [TOPIC, 'document', slug],
  load: () => getInserviceDetail(slug),
  isKept: true,
});

export const inserviceRecord = (completionId: string): Read<InserviceCompletion | null> => ({
  name: [TOPIC, 'record', completionId],
  load: () => getCompletionRecord(completionId),
});

/** The documents whose current version the user hasn't signed. */
export const outstandingOf = ({ documents, records }: InserviceShelf): ReferenceInservice[] =>
  documents.filter(
    ({ id, version }) => !records.some((record) => record.inserviceId === id && record.version === version),
  );

/** The oldest first. */
export async function listReferenceInservices(): Promise<ReferenceInservice[]> {
  const { data } = await getDataClient()
    .from('reference_inservices')
    .select('*')
    .eq('active', true)
    .order('created_at')
    .throwOnError();
  return data.map(mapInservice);
}

export async function getInserviceDetail(slug: string): Promise<InserviceDetail | null> {
  const client = getDataClient();
  const { data: found } = await client
    .from('reference_inservices')
    .select('*')
    .eq('slug', slug)
    .eq('active', true)
    .limit(1)
    .throwOnError();
  if (!found[0]) return null;
  const { data: sections } = await client
    .from('reference_inservice_sections')
    .select('*')
    .eq('inservice_id', found[0].id)
    .order('sort_order')
    .throwOnError();
  return { inservice: mapInservice(found[0]), sections: sections.map(mapSection) };
}

export interface ProviderSignature {
  inserviceId: string;
  version: string;
  providerName: string;
  certificationLevel: string;
  signatureData?: string;
}

/** Signing the same version again replaces the record, until a supervisor has signed it. */
export async function submitProviderSignature(
  userId: AccountId,
  completion: ProviderSignature,
): Promise<InserviceCompletion> {
  const now = new Date().toISOString();
  const { data } = await getDataClient()
    .from('reference_inservice_completions')
    .upsert(
      {
        user_id: userId,
        inservice_id: completion.inserviceId,
        version: completion.version,
        provider_name: completion.providerName,
        certification_level: completion.certificationLevel,
        status: 'completed_provider_signed',
        completed_at: now,
        updated_at: now,
        ...(completion.signatureData && { signature_data: completion.signatureData }),
      },
      { onConflict: 'user_id,inservice_id,version' },
    )
    .select('*')
    .single()
    .throwOnError();
  changed(TOPIC);
  return mapCompletion(data);
}

/** The newest first. */
export async function listMyInserviceRecords(): Promise<InserviceCompletion[]> {
  const { data } = await getDataClient()
    .from('reference_inservice_completions')
    .select('*, reference_inservices (*)')
    .order('completed_at', { ascending: false })
    .throwOnError();
  return data.map(withDocument);
}

export async function getCompletionRecord(completionId: string): Promise<InserviceCompletion | null> {
  const { data, error } = await getDataClient()
    .from('reference_inservice_completions')
    .select('*, reference_inservices (*), reference_inservice_supervisor_signoffs (*)')
    .eq('id', completionId)
    .single();
  if (error?.code === 'PGRST116') return null;
  if (error) throw error;
  const signoff = data.reference_inservice_supervisor_signoffs.at(-1);
  return {
    ...withDocument(data),
    ...(signoff && {
      supervisorName: signoff.supervisor_name ?? undefined,
      supervisorSignedAt: signoff.signed_at ?? undefined,
    }),
  };
}

export async function requestSupervisorSignoff(completionId: string): Promise<void> {
  const client = getDataClient();
  await sendAgainIfLost(async () => {
    await client
      .from('reference_inservice_supervisor_signoffs')
      .insert({ completion_id: completionId, status: 'requested' })
      .throwOnError();
    await client
      .from('reference_inservice_completions')
      .update({ status: 'awaiting_supervisor_signoff', updated_at: new Date().toISOString() })
      .eq('id', completionId)
      .throwOnError();
  });
  changed(TOPIC);
}

function mapInservice(row: InserviceRow): ReferenceInservice {
  return {
    id: row.id,
    slug: row.slug,
    title: row.title,
    description: row.description ?? undefined,
    version: row.version,
    active: row.active,
    // An address that begins with "/" lies on the hosted back end.
    pdfUrl: row.pdf_url?.replace(/^\/(?!\/)/, `${SUPABASE_URL}/`) || undefined,
    createdAt: row.created_at,
  };
}

function mapSection(row: SectionRow): InserviceSection {
  return {
    id: row.id,
    inserviceId: row.inservice_id,
    sortOrder: row.sort_order,
    title: row.title,
    content: row.content,
    keyPoint: row.key_point ?? undefined,
    icon: row.icon ?? undefined,
  };
}

function mapCompletion(row: CompletionRow): InserviceCompletion {
  return {
    id: row.id,
    userId: row.user_id,
    inserviceId: row.inservice_id,
    version: row.version,
    status: row.status,
    providerName: row.provider_name,
    certificationLevel: row.certification_level,
    completedAt: row.completed_at,
    signatureData: row.signature_data ?? undefined,
    supervisorName: row.supervisor_name ?? undefined,
    supervisorSignedAt: row.supervisor_signed_at ?? undefined,
  };
}

function withDocument(
  row: CompletionRow & { reference_inservices: InserviceRow | null },
): InserviceCompletion {
  const { reference_inservices: document } = row;
  return { ...mapCompletion(row), inservice: document ? mapInservice(document) : undefined };
}
