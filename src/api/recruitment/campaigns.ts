/*
 * Loads, creates and edits job postings, and reads their figures and candidates. Rows come in
 * through `mapCampaign`, which replaces most nulls with empty values, and input goes out through
 * `columnsOf`. The names of the reads all begin with `TOPIC`, and each write reports that same
 * topic as changed once it has succeeded, so lists, figures and single campaigns are refreshed
 * together.
 */
import type { Database } from '@sentrova/api';

import { sendAgainIfLost, throwUnlessKnown } from '@/services/unsent/lostAnswer';
import { changed, type PagedRead, type Read } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { mapSummary, type Candidate, type Counted, type SummaryRow } from './candidates';
import { TOPIC } from './topic';

type CampaignRow = Database['public']['Tables']['campaigns']['Row'];

/** A job posting. */
export interface Campaign {
  id: string;
  title: string;
  status: string;
  state: string;
  positions: string[];
  detailsAndRequirements: string;
  clicks: number;
  createdDate: string;
  /** Null for campaigns made in the app. */
  bubbleId: string | null;
  bubbleCandidates: string[];
}

/**
 * What a user may edit. Status, clicks and dates are set elsewhere and don't pass through here.
 */
export type CampaignInput = Pick<Campaign, 'title' | 'detailsAndRequirements' | 'positions' | 'state'>;

export type CampaignKind = 'active' | 'closed';

export interface CampaignAnalytics {
  campaignId: string;
  stateAbbreviation: string | null;
  clicks: number;
  totalCandidates: number;
  byStatus: Partial<Record<string, number>>;
  interviewsCount: number;
  onboardedCount: number;
  conversionPct: number;
}

/** What campaigns can offer. */
export const CAMPAIGN_POSITIONS = [
  'EMT',
  'Paramedic',
  'LPN',
  'RN',
  'Nurse Practitioner',
  'Physician Assistant',
  'Physician',
  'Lifeguard',
  'Ambassador',
];

/** In the order of the states' names, with the District of Columbia at the end. */
export const CAMPAIGN_STATE_CODES = (
  'AL AK AZ AR CA CO CT DE FL GA HI ID IL IN IA KS KY LA ME MD MA MI MN MS MO MT NE NV NH NJ NM NY NC ND OH OK OR PA ' +
  'RI SC SD TN TX UT VT VA WA WV WI WY DC'
).split(' ');

/** The newest first. */
export const campaigns = (kind: CampaignKind): Read<Campaign[]> => ({
  name: [TOPIC, 'campaigns', kind],
  // The two kinds stand for the stored statuses "Accepting" and "Closed". A campaign with another
  // status appears in neither list.
  load: () => fetchCampaigns([kind === 'active' ? 'Accepting' : 'Closed']),
});

/**
 * Campaigns without a creation date come last, and the id settles ties so that the order stays the
 * same from load to load.
 */
export async function fetchCampaigns(statuses: readonly string[]): Promise<Campaign[]> {
  const { data } = await getDataClient()
    .from('campaigns')
    .select('*')
    .in('status', statuses)
    .order('created_date', { ascending: false, nullsFirst: false })
    .order('id')
    .throwOnError();
  return data.map(mapCampaign);
}

export const campaign = (campaignId: string): Read<Campaign | null> => ({
  name: [TOPIC, 'campaign', campaignId],
  async load() {
    const { data } = await getDataClient()
      .from('campaigns')
      .select('*')
      .eq('id', campaignId)
      .maybeSingle()
      .throwOnError();
    // Null passes through when no campaign has this id.
    return data && mapCampaign(data);
  },
});

function mapCampaign(row: CampaignRow): Campaign {
  return {
    id: row.id,
    title: row.title ?? '',
    status: row.status,
    state: row.state ?? '',
    positions: row.positions ?? [],
    detailsAndRequirements: row.details_and_requirements ?? '',
    clicks: row.clicks ?? 0,
    createdDate: row.created_date ?? '',
    bubbleId: row.bubble_id,
    bubbleCandidates: row.candidates ?? [],
  };
}

/** Creating a campaign again with the same id returns the one that is there. */
export async function createCampaign(input: CampaignInput, id: string): Promise<Campaign> {
  const campaigns = getDataClient().from('campaigns');
  // The error isn't thrown at once, because a repeated id has to reach `throwUnlessKnown` as a
  // value.
  const { error } = await campaigns.insert({
    id,
    ...columnsOf(input),
    status: 'Accepting',
    created_date: serverNow(),
  });
  throwUnlessKnown(error);
  // Reads the row back in either case, whether it was just inserted or was there from an earlier
  // attempt. In the second case the result shows what is stored, not the new input.
  const { data } = await campaigns.select().eq('id', id).single().throwOnError();
  changed(TOPIC);
  return mapCampaign(data);
}

/** Writes only what is given: somebody else may have corrected the rest. */
export const updateCampaign = (id: string, changes: Partial<CampaignInput>): Promise<Campaign> =>
  update(id, columnsOf(changes));

/** "Closed", or "Accepting" again. */
export async function setCampaignStatus(id: string, status: string): Promise<void> {
  await update(id, { status });
}

/**
 * The one path for changes to a stored campaign. An id that matches no row is an error, because
 * `single` demands exactly one. Sending the same values twice leaves the same row, so a repeat is
 * harmless.
 */
async function update(id: string, values: Partial<CampaignRow>): Promise<Campaign> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient().from('campaigns').update(values).eq('id', id).select().single().throwOnError(),
  );
  changed(TOPIC);
  return mapCampaign(data);
}

/**
 * Only the description has a different column name; the other fields pass straight through.
 * Undefined leaves the stored description alone, while an empty text overwrites it.
 */
function columnsOf({ detailsAndRequirements, ...input }: Partial<CampaignInput>): Partial<CampaignRow> {
  return {
    ...input,
    ...(detailsAndRequirements !== undefined && { details_and_requirements: detailsAndRequirements }),
  };
}

/** The figures of all campaigns, or of one. */
export const campaignAnalytics = (campaignId: string | null = null): Read<CampaignAnalytics[]> => ({
  name: [TOPIC, 'analytics', campaignId],
  // Without a campaign the parameter is undefined and so isn't sent, which leaves the procedure to
  // its default. The null in the name keeps the figures of all campaigns apart from those of one.
  async load() {
    const { data } = await getDataClient()
      .rpc('recruitment_campaign_analytics', { p_campaign_id: campaignId ?? undefined })
      .throwOnError();
    return data.map((row) => ({
      campaignId: row.campaign_id,
      stateAbbreviation: row.state_abbreviation,
      clicks: row.clicks,
      totalCandidates: row.total_candidates,
      byStatus: row.by_status as Partial<Record<string, number>>,
      interviewsCount: row.interviews_count,
      onboardedCount: row.onboarded_count,
      conversionPct: row.conversion_pct,
    }));
  },
});

const PAGE_SIZE = 30;

/** The candidates of a campaign, also those whom only the legacy service assigns to it. The newest first. */
export const campaignCandidates = (campaignId: string): PagedRead<Counted<Candidate>> => ({
  name: [TOPIC, 'campaign candidates', campaignId],
  async loadPage(cursor) {
    // The cursor is the number of rows to skip, as text, and not a page number as in `candidates`.
    const offset = Number(cursor ?? 0);
    const { data } = await getDataClient()
      .rpc('recruitment_campaign_candidates', {
        p_campaign_id: campaignId,
        p_limit: PAGE_SIZE,
        p_offset: offset,
      })
      .throwOnError();
    // The procedure returns one JSON object, and the cast doesn't check its shape. The total
    // covers all pages and is copied onto each row, so an empty page carries none.
    const { total, rows } = data as unknown as { total: number; rows: SummaryRow[] };
    // With 65 candidates the pages start at 0, 30 and 60. After the last one 90 is not below 65,
    // and the list ends.
    const next = offset + PAGE_SIZE;
    return {
      rows: rows.map((row) => ({ ...mapSummary(row), total })),
      next: next < total ? String(next) : null,
    };
  },
});
