/*
 * Reads the figures and lists around the recruitment pipeline from database functions: totals,
 * filter choices and groups of duplicate applications. Each read calls its function through the
 * data client, lets a failure reject the load, and turns the answer's column names into the app's
 * own. Every name starts with TOPIC, the same topic that the writing functions pass to `changed`.
 * The duplicates come in pages, whose cursor is simply the next offset.
 */
import type { PagedRead, Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { fetchCampaigns, type Campaign } from './campaigns';
import type { Counted } from './candidates';
import { TOPIC } from './topic';

export interface PipelineStats {
  totalCandidates: number;
  new7d: number;
  needsAttention: number;
  upcomingInterviews7d: number;
  activeCampaigns: number;
  duplicateGroups: number;
}

export const pipelineStats: Read<PipelineStats> = {
  name: [TOPIC, 'stats'],
  async load() {
    const { data } = await getDataClient().rpc('recruitment_pipeline_stats').throwOnError();
    // The cast and the `!` below check nothing at run time: a key that the database function
    // doesn't return would arrive as undefined, so both sides have to change together.
    const stats = data as Record<string, number>;
    return {
      totalCandidates: stats.total_candidates!,
      new7d: stats.new_7d!,
      needsAttention: stats.needs_attention!,
      upcomingInterviews7d: stats.upcoming_interviews_7d!,
      activeCampaigns: stats.active_campaigns!,
      duplicateGroups: stats.duplicate_groups!,
    };
  },
};

export interface CandidateFilterOptions {
  states: string[];
  positions: string[];
  sources: string[];
  /** The active ones first, each kind with the newest first. */
  campaigns: Campaign[];
}

/** What the list of candidates can be filtered by. */
export const filterOptions: Read<CandidateFilterOptions> = {
  name: [TOPIC, 'filters'],
  async load() {
    // Both are asked for at once, and if either fails the whole load fails.
    const [{ data }, campaigns] = await Promise.all([
      getDataClient().rpc('recruitment_filter_options').throwOnError(),
      fetchCampaigns(['Accepting', 'Closed']),
    ]);
    // Closed gives 1 and the others 0. The sort is stable, so within each kind the order from
    // `fetchCampaigns` stays.
    const isClosed = ({ status }: Campaign) => Number(status === 'Closed');
    return {
      ...(data as unknown as Omit<CandidateFilterOptions, 'campaigns'>),
      campaigns: campaigns.sort((a, b) => isClosed(a) - isClosed(b)),
    };
  },
};

export interface DuplicateApplication {
  id: string;
  fullName: string | null;
  status: string | null;
  homeState: string | null;
  appliedPosition: string | null;
  source: string | null;
  campaignTitle: string | null;
  appliedAt: string | null;
}

/** The applications with the same e-mail address. */
export interface DuplicateGroup {
  email: string;
  count: number;
  candidates: DuplicateApplication[];
}

const GROUPS_AT_ONCE = 25;

/**
 * The search is part of the name, so the results of two searches are kept apart.
 */
export const duplicateGroups = (search: string): PagedRead<Counted<DuplicateGroup>> => ({
  name: [TOPIC, 'duplicates', search],
  async loadPage(cursor) {
    // The first page has no cursor and starts at 0.
    const offset = Number(cursor ?? 0);
    const { data } = await getDataClient()
      .rpc('recruitment_duplicate_groups', {
        p_limit: GROUPS_AT_ONCE,
        p_offset: offset,
        p_search: search || undefined,
      })
      .throwOnError();
    const { total_groups: total, groups } = data as unknown as GroupsAnswer;
    // With 60 groups the pages start at 0, 25 and 50; then 75 is not below 60 and `next` is null.
    // Exactly 25 groups make one page, with no empty one after it. `total` therefore has to count
    // groups, not applications.
    const next = offset + GROUPS_AT_ONCE;
    return {
      rows: groups.map(({ email, count, candidates }) => ({
        email,
        count,
        candidates: candidates.map(mapApplication),
        total,
      })),
      next: next < total ? String(next) : null,
    };
  },
});

interface ApplicationRow {
  id: string;
  full_name: string | null;
  status: string | null;
  home_state: string | null;
  applied_position: string | null;
  source: string | null;
  campaign_title: string | null;
  applied_at: string | null;
}

interface GroupsAnswer {
  total_groups: number;
  groups: { email: string; count: number; candidates: ApplicationRow[] }[];
}

const mapApplication = (row: ApplicationRow): DuplicateApplication => ({
  id: row.id,
  fullName: row.full_name,
  status: row.status,
  homeState: row.home_state,
  appliedPosition: row.applied_position,
  source: row.source,
  campaignTitle: row.campaign_title,
  appliedAt: row.applied_at,
});
