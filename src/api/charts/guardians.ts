import type { Database } from '@sentrova/api';

import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { followLive } from '@/services/data/live';
import { isUnanswered, lookBeforeTelling, sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, queries, type Read } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

import { signedLink } from './attachments';

/** A parent's or guardian's consent for a minor, or the request for it. `consentThatCounts` tells which of a chart counts. */
export interface GuardianAuthorization {
  id: string;
  chartId: string;
  guardianName: string | null;
  /** Older records have only its digits. Null if the guardian wasn't to get a text. */
  guardianPhone: string | null;
  guardianRelationship: string | null;
  smsSentAt: string | null;
  tokenExpiresAt: string | null;
  /** Null: not answered. */
  authorizeTreatment: boolean | null;
  authorizeTransport: boolean | null;
  /** To whom the patient goes when transport is refused, and notes. */
  custodyContact: string | null;
  /** The path of the guardian's identity document in its bucket. */
  idAttachmentUrl: string | null;
  signatureData: string | null;
  completedAt: string | null;
  /** 'withdrawn': the care team has ended the request, and its link no longer works. */
  status: 'pending' | 'sms_failed' | 'completed' | 'waived' | 'expired' | 'withdrawn';
  completionMethod: 'web' | 'verbal' | 'waived' | null;
  waiverReason: string | null;
  /** The profile (`users.id`) of who recorded it. */
  completionRecordedBy: string | null;
}

export interface VerbalConsent {
  /** The request that it answers. */
  authId?: string | null;
  /** The id for a new record if there was no request. Sent again with the same id, it stays one record. */
  newId?: string;
  chartId: string;
  guardianName: string;
  guardianRelationship?: string | null;
  authorizeTreatment: boolean | null;
  authorizeTransport: boolean | null;
  custodyContact?: string | null;
  notes?: string | null;
  providerSignatureDataUrl: string;
  recordedByProfileId: string;
}

type GuardianTable = Database['public']['Tables']['guardian_authorizations'];

const METHODS = ['web', 'verbal', 'waived'] as const;
const LINK_LIFE_MS = 86_400_000;

/** All columns but the link's token, with which any reader of the chart could answer for the guardian. */
const COLUMNS = `id, chart_id, guardian_name, guardian_phone, guardian_relationship, sms_sent_at, token_expires_at,
  authorize_treatment, authorize_transport, custody_contact, id_attachment_url, signature_data, completed_at, status,
  completion_method, waiver_reason, completion_recorded_by, created_at`;
type GuardianRow = Omit<GuardianTable['Row'], 'sms_link_token'>;

function toGuardianAuthorization(row: GuardianRow): GuardianAuthorization {
  return {
    id: row.id,
    chartId: row.chart_id,
    guardianName: row.guardian_name,
    guardianPhone: row.guardian_phone,
    guardianRelationship: row.guardian_relationship,
    smsSentAt: row.sms_sent_at,
    tokenExpiresAt: row.token_expires_at,
    authorizeTreatment: row.authorize_treatment,
    authorizeTransport: row.authorize_transport,
    custodyContact: row.custody_contact,
    idAttachmentUrl: row.id_attachment_url,
    signatureData: row.signature_data,
    completedAt: row.completed_at,
    status: (row.status as GuardianAuthorization['status'] | null) ?? 'pending',
    completionMethod: METHODS.find((method) => method === row.completion_method) ?? null,
    waiverReason: row.waiver_reason,
    completionRecordedBy: row.completion_recorded_by,
  };
}

const authorizations = () => getDataClient().from('guardian_authorizations');

async function add(row: GuardianTable['Insert'], id = randomUuid()): Promise<GuardianAuthorization> {
  const findStored = async () =>
    (await authorizations().select(COLUMNS).eq('id', id).maybeSingle().throwOnError()).data;
  const insert = async () => {
    const { data } = await authorizations()
      .upsert({ ...row, id }, { onConflict: 'id', ignoreDuplicates: true })
      .select(COLUMNS)
      .maybeSingle()
      .throwOnError();
    // Nothing comes back if an earlier try has already stored the record.
    return data ?? (await findStored());
  };
  const stored = await sendAgainIfLost(insert).catch(async (failure: unknown) => {
    const found = await lookBeforeTelling(failure, findStored);
    if (!found) throw failure;
    return found;
  });
  if (!stored) throw new Error('Failed to store the guardian authorization');
  return showRequest(toGuardianAuthorization(stored));
}

/** Shows a new state of a record at once, before it is loaded from the server. */
function showRequest(authorization: GuardianAuthorization): GuardianAuthorization {
  const { name } = latestGuardianAuth(authorization.chartId);
  queries.setQueryData<GuardianConsent | null>(name, (before) =>
    consentThatCounts([authorization, ...(before ? [before, ...before.older] : [])]),
  );
  changed('charts', authorization.chartId);
  return authorization;
}

const toRequest = (chartId: string, guardianName?: string | null, relationship?: string | null) => ({
  chart_id: chartId,
  guardian_name: guardianName ?? null,
  guardian_relationship: relationship ?? null,
  token_expires_at: new Date(Date.parse(serverNow()) + LINK_LIFE_MS).toISOString(),
  status: 'pending',
});

/** Texts the guardian a link to a page where they can answer. */
export async function requestGuardianAuth(
  chartId: string,
  phone: string,
  guardianName?: string | null,
  relationship?: string | null,
): Promise<GuardianAuthorization> {
  const request = await add({
    ...toRequest(chartId, guardianName, relationship),
    guardian_phone: phone,
  });
  try {
    // Asked again within a minute, the server sends no second text.
    await sendAgainIfLost(async () => {
      const { error } = await invokeEdgeFunction('send-guardian-auth-sms', { body: { authId: request.id } });
      if (error) throw error as Error;
    });
  } catch (error) {
    const sent = isUnanswered(error) && (await lookBeforeTelling(error, () => findSentText(request.id)));
    if (sent) return showRequest(sent);
    console.warn('[supabaseCharts] requestGuardianAuth sms error:', messageOf(error));
    await authorizations().update({ status: 'sms_failed' }).eq('id', request.id);
    showRequest({ ...request, status: 'sms_failed' });
    throw new Error(
      'Failed to send guardian authorization SMS. Please check the phone number and try again.',
      { cause: error },
    );
  }
  return showRequest({ ...request, smsSentAt: new Date().toISOString() });
}

/** The request, if its text was sent although no answer came. */
async function findSentText(id: string): Promise<GuardianAuthorization | null> {
  const { data } = await authorizations()
    .select(COLUMNS)
    .eq('id', id)
    .not('sms_sent_at', 'is', null)
    .maybeSingle()
    .throwOnError();
  return data && toGuardianAuthorization(data);
}

/** A request that isn't texted: the guardian scans its link from the provider's screen, or answers by word of mouth. */
export function createGuardianAuthRow(
  chartId: string,
  guardianName?: string | null,
  relationship?: string | null,
  id?: string,
): Promise<GuardianAuthorization> {
  return add({ ...toRequest(chartId, guardianName, relationship), guardian_phone: null }, id);
}

/** The token in an open request's link, for the code that the guardian scans from the provider's screen. */
export const guardianLinkToken = (authId: string): Read<string | null> => ({
  name: ['guardian-links', authId],
  load: async () =>
    (await getDataClient().rpc('guardian_link_token', { p_request_id: authId }).throwOnError()).data,
});

/** Ends a request, such as after a wrong number: its link no longer works. Fails if the guardian has already answered. */
export async function withdrawGuardianAuth(authId: string): Promise<void> {
  await sendAgainIfLost(() =>
    authorizations().update({ status: 'withdrawn' }).eq('id', authId).throwOnError(),
  );
}

export function recordGuardianWaiver(
  chartId: string,
  reason: string,
  recordedByProfileId: string,
  id?: string,
): Promise<GuardianAuthorization> {
  const waiver = {
    chart_id: chartId,
    status: 'waived',
    completion_method: 'waived',
    waiver_reason: reason,
    completion_recorded_by: recordedByProfileId,
    completed_at: new Date().toISOString(),
  };
  return add(waiver, id);
}

/** Records what a guardian has said, for a request or without one. Fails if they have already answered the request. */
export async function recordGuardianVerbalConsent(consent: VerbalConsent): Promise<GuardianAuthorization> {
  const { chartId, guardianName, guardianRelationship, newId } = consent;
  const authId =
    consent.authId ?? (await createGuardianAuthRow(chartId, guardianName, guardianRelationship, newId)).id;
  const { data } = await authorizations()
    .update({
      guardian_name: guardianName,
      guardian_relationship: guardianRelationship ?? null,
      authorize_treatment: consent.authorizeTreatment,
      authorize_transport: consent.authorizeTransport,
      custody_contact: custodyText(consent),
      signature_data: consent.providerSignatureDataUrl,
      completed_at: new Date().toISOString(),
      status: 'completed',
      completion_method: 'verbal',
      completion_recorded_by: consent.recordedByProfileId,
    })
    .eq('id', authId)
    .select(COLUMNS)
    .maybeSingle()
    .throwOnError();
  if (!data) throw new Error('Failed to record verbal consent');
  return showRequest(toGuardianAuthorization(data));
}

/** The person who takes the patient home is named only if the guardian refuses transport. */
function custodyText({ authorizeTransport, custodyContact, notes }: VerbalConsent): string | null {
  const contact = authorizeTransport === false && custodyContact?.trim();
  const remark = notes?.trim() && `Notes: ${notes.trim()}`;
  return [contact, remark].filter(Boolean).join(' — ') || null;
}

export function getGuardianIdSignedUrl(path: string, seconds = 3600): Promise<string | null> {
  return signedLink('guardian-id-uploads', path, seconds);
}

/** The record that counts for a chart, and those before it. */
export interface GuardianConsent extends GuardianAuthorization {
  /** The guardian's answer to an earlier request. */
  earlier: GuardianAuthorization | null;
  /** The newest first. */
  older: GuardianAuthorization[];
}

/**
 * The newest answer, override or open request among a chart's records, which come newest first. A request that was
 * withdrawn, failed or expired counts only if there is nothing else.
 */
function consentThatCounts(records: GuardianAuthorization[], now = Date.now()): GuardianConsent | null {
  const counts = ({ status, tokenExpiresAt }: GuardianAuthorization) =>
    status === 'completed' ||
    status === 'waived' ||
    (status === 'pending' && !(tokenExpiresAt && Date.parse(tokenExpiresAt) < now));
  const record = records.find(counts) ?? records[0];
  if (!record) return null;
  const older = records.slice(records.indexOf(record) + 1).filter(({ id }) => id !== record.id);
  return { ...record, older, earlier: older.find(({ status }) => status === 'completed') ?? null };
}

export async function fetchLatestGuardianAuth(chartId: string): Promise<GuardianConsent | null> {
  return (await fetchGuardianAuthStatusForCharts([chartId])).get(chartId) ?? null;
}

/** The consent that counts for each chart, by the chart's id. Charts without one are left out. */
export async function fetchGuardianAuthStatusForCharts(
  chartIds: string[],
): Promise<Map<string, GuardianConsent>> {
  if (chartIds.length === 0) return new Map();
  const { data } = await authorizations()
    .select(COLUMNS)
    .in('chart_id', chartIds)
    .order('created_at', { ascending: false })
    .throwOnError();
  const records = data.map(toGuardianAuthorization);
  const consents = chartIds.map((id) => consentThatCounts(records.filter(({ chartId }) => chartId === id)));
  return new Map(consents.flatMap((consent) => (consent ? [[consent.chartId, consent]] : [])));
}

/** Reports a chart's requests as they change. After a lost connection, only the one that counts is reported. */
export function subscribeToGuardianAuth(
  chartId: string,
  onChange: (authorization: GuardianAuthorization) => void,
): { unsubscribe(): void } {
  let told = '';
  function tell(authorization: GuardianAuthorization) {
    const state = JSON.stringify(authorization);
    if (state === told) return;
    told = state;
    onChange(authorization);
  }
  const filter = `chart_id=eq.${chartId}`;
  const follower = followLive({
    name: `guardian_auth:${chartId}`,
    feeds: [
      { table: 'guardian_authorizations', event: 'UPDATE', filter },
      { table: 'guardian_authorizations', event: 'INSERT', filter },
    ],
    onEvent: ({ row }) => row && tell(toGuardianAuthorization(row as GuardianRow)),
    reload: async () => {
      const latest = await fetchLatestGuardianAuth(chartId);
      if (!latest) return;
      const { earlier: _earlier, older: _older, ...record } = latest;
      tell(record);
    },
  });
  return { unsubscribe: follower.stop };
}

/** The consent that counts, live. */
export const latestGuardianAuth = (chartId: string): Read<GuardianConsent | null> => ({
  name: ['charts', chartId, 'guardian'],
  load: () => fetchLatestGuardianAuth(chartId),
  follows: [{ table: 'guardian_authorizations', filter: `chart_id=eq.${chartId}` }],
  isKept: true,
});
