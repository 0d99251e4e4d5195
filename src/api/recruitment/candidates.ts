/*
 * Lists and searches job applicants, loads one applicant's whole file, and carries out the steps
 * of the pipeline up to a staff account. Short rows, whether from the table or from a procedure,
 * go through `mapSummary`, which `mapFile` extends for the full file. A list can leave what it
 * knows of a candidate in the query cache under a name of its own, for the file's page to show
 * while it loads. Names here begin with `TOPIC`, which status changes and notes report as changed
 * so that dependent reads follow.
 */
import { randomUuid } from '@/lib/randomUuid';
import { containsName } from '@/lib/text/containsText';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, queries, type PagedRead, type Read } from '@/services/data/reads';
import { signedLink } from '@/services/pictures/signedLinks';
import { getDataClient } from '@/services/supabaseData';

import type { CandidateActivity } from './activity';
import { invokeRecruitmentFunction } from './functions';
import { TOPIC } from './topic';

/** In the order of the pipeline. */
export const CANDIDATE_STATUSES = [
  'New Candidate',
  'Under Review',
  'Contacted',
  'Interview Scheduled',
  'Ready for Onboard',
  'Onboarded',
  'Rejected',
  'Deferred',
  'Archived',
] as const;

export interface Candidate {
  id: string;
  /** Empty when nobody has entered a name. */
  fullName: string;
  email: string | null;
  phone: string | null;
  appliedPosition: string | null;
  status: string | null;
  source: string | null;
  homeState: string | null;
  homeCity: string | null;
  campaignTitle: string | null;
  appliedAt: string | null;
}

export interface CandidateDetail extends Candidate {
  firstName: string | null;
  lastName: string | null;
  /** The address of a document, or the path of a file in our own storage. */
  resume: string | null;
  certLic: string | null;
  ref1Name: string | null;
  ref1Email: string | null;
  ref1Phone: string | null;
  ref2Name: string | null;
  ref2Email: string | null;
  ref2Phone: string | null;
  welcomeEmailSentAt: string | null;
  rejectionEmailSentAt: string | null;
  /** Set once the candidate has a staff account. */
  onboardedUserId: string | null;
}

export interface CandidateInterview {
  id: string;
  status: string;
  googleMeetUrl: string | null;
  startTime: string | null;
  endTime: string | null;
  interviewer: string | null;
}

/** Interview times that were offered by mail, and that the candidate hasn't answered. */
export interface PendingAvailabilityRequest {
  id: string;
  expiresAt: string;
  /** How many of the offered times are still free. */
  slotCount: number;
}

export interface CandidateFile {
  candidate: CandidateDetail;
  /** The newest first, like `interviews` and `otherApplications`. */
  activity: CandidateActivity[];
  interviews: CandidateInterview[];
  request: PendingAvailabilityRequest | null;
  otherApplications: Candidate[];
}

/**
 * Filters that are missing or empty don't narrow the list, and those that are set must all hold.
 */
export interface CandidateFilters {
  homeState?: string;
  /** "none" finds those without a `source_campaign_id`. */
  campaignId?: string;
  /**
   * Not used by `fetchCandidates`, which goes by `campaignId`.
   */
  campaignTitle?: string;
  position?: string;
  source?: string;
}

export type SortField = 'applied' | 'name' | 'status' | 'state' | 'position' | 'source';

export interface CandidateQuery extends CandidateFilters {
  statuses?: readonly string[];
  search?: string;
  sort?: { field: SortField; dir: 'asc' | 'desc' };
}

/** A row with the number of all rows that were found. */
export type Counted<Row> = Row & { total: number };

const PAGE_SIZE = 30;
/**
 * Must agree with `SummaryRow` and `mapSummary`: a column dropped here would reach the mapping as
 * undefined. The title comes from the joined campaign and is null without one.
 */
const SUMMARY =
  'id, first_name, last_name, full_name, email, phone, applied_position, status, source, home_city, home_state, created_date, created_at, campaign:campaigns(title)';

/**
 * Columns of the table, not fields of `Candidate`. A column can be sorted by without being part of
 * `SUMMARY`.
 */
const SORT_COLUMNS: Record<SortField, string> = {
  applied: 'applied_at',
  name: 'full_name',
  status: 'status',
  state: 'home_state',
  position: 'applied_position',
  source: 'source',
};

/**
 * The query is part of the name as JSON, so each combination of filters and sorting has its own
 * pages in the cache. The same filters in another order of keys count as a different list.
 */
export const candidates = (query: CandidateQuery): PagedRead<Counted<Candidate>> => ({
  name: [TOPIC, 'candidates', JSON.stringify(query)],
  async loadPage(cursor) {
    // The cursor is a page number starting at 0. With 65 candidates, page 1 leads to page 2
    // because 60 is below 65, and page 2 ends the list because 90 is not.
    const page = Number(cursor ?? 0);
    const { rows, total } = await fetchCandidates(query, page);
    return {
      rows: rows.map((row) => ({ ...row, total })),
      next: (page + 1) * PAGE_SIZE < total ? String(page + 1) : null,
    };
  },
});

/**
 * Called without arguments, it gives the first page of all candidates, the latest applications
 * first.
 */
export async function fetchCandidates(
  { sort = { field: 'applied', dir: 'desc' }, ...query }: CandidateQuery = {},
  page = 0,
  pageSize = PAGE_SIZE,
): Promise<{ rows: Candidate[]; total: number }> {
  // The exact count covers all rows that match the filters, not just the page that is returned,
  // and the paging relies on that.
  let found = getDataClient().from('candidates').select(SUMMARY, { count: 'exact' });
  // An empty list of statuses means any status, not none.
  if (query.statuses?.length) found = found.in('status', query.statuses);
  if (query.homeState) found = found.eq('home_state', query.homeState);
  // This has to be tested before the general case, which would compare the column with the word
  // "none".
  if (query.campaignId === 'none') found = found.is('source_campaign_id', null);
  else if (query.campaignId) found = found.eq('source_campaign_id', query.campaignId);
  if (query.position) found = found.eq('applied_position', query.position);
  if (query.source) found = found.eq('source', query.source);
  // Brackets or commas around a name don't belong to it.
  const search = query.search?.replace(/^[\s(),]+|[\s(),]+$/g, '');
  // A search of nothing but blanks, commas or brackets is empty by now and filters nothing.
  // "(Smith, " is looked up as "Smith", in names and in email addresses.
  if (search) found = found.or(containsName(['full_name', 'email'], search));
  // Many rows share a status or state, so the id settles their order. Without it, a row could show
  // up on two pages or on none. Rows without a value come last in both directions. The range
  // includes both ends: page 1 with 30 rows asks for 30 to 59.
  const { data, count } = await found
    .order(SORT_COLUMNS[sort.field], { ascending: sort.dir === 'asc', nullsFirst: false })
    .order('id')
    .range(page * pageSize, (page + 1) * pageSize - 1)
    .throwOnError();
  return { rows: data.map(mapSummary), total: count ?? 0 };
}

/** The columns of `SUMMARY`, which procedures return too, as JSON. */
export interface SummaryRow {
  id: string;
  first_name: string | null;
  last_name: string | null;
  full_name: string | null;
  email: string | null;
  phone: string | null;
  applied_position: string | null;
  status: string | null;
  source: string | null;
  home_city: string | null;
  home_state: string | null;
  created_date: string | null;
  created_at: string | null;
  campaign: { title: string | null } | null;
}

/**
 * Only a null full name is replaced by its parts: "Ana" and null give "Ana", and two nulls give an
 * empty text. The phone is made a text because rows from procedures are cast without a check.
 * `created_date` goes before `created_at` as the time of application.
 */
export function mapSummary(row: SummaryRow): Candidate {
  return {
    id: row.id,
    fullName: row.full_name ?? [row.first_name, row.last_name].filter(Boolean).join(' '),
    email: row.email,
    phone: row.phone === null ? null : String(row.phone),
    appliedPosition: row.applied_position,
    status: row.status,
    source: row.source,
    homeState: row.home_state,
    homeCity: row.home_city,
    campaignTitle: row.campaign?.title ?? null,
    appliedAt: row.created_date ?? row.created_at,
  };
}

/** The addresses that more than one application carries, in lower case. */
export const repeatedEmails: Read<string[]> = {
  name: [TOPIC, 'repeated'],
  // Whoever looks up an address in this list must lower it first, or "Ana@…" wouldn't be found.
  async load() {
    const { data } = await getDataClient().rpc('recruitment_duplicate_emails').throwOnError();
    return data.map((email) => email.toLowerCase());
  },
};

/**
 * The JSON of the procedure as `mapFile` expects it. The cast to this type checks nothing at run
 * time, so a change to the procedure has to be made here and in `mapFile` as well.
 */
interface FileAnswer {
  candidate: SummaryRow & {
    resume: string | null;
    cert_lic: string | null;
    ref1_name: string | null;
    ref1_email: string | null;
    ref1_phone: string | null;
    ref2_name: string | null;
    ref2_email: string | null;
    ref2_phone: string | null;
    welcome_email_sent_at: string | null;
    rejection_email_sent_at: string | null;
    onboarded_user_id: string | null;
  };
  activity: {
    id: string;
    event_type: string;
    payload: Record<string, unknown> | null;
    actor_name: string | null;
    created_at: string;
  }[];
  interviews: {
    id: string;
    status: string;
    google_meet_url: string | null;
    start_time: string | null;
    end_time: string | null;
    interviewer: string | null;
  }[];
  request: { id: string; expires_at: string; slot_count: number } | null;
  other_applications: SummaryRow[];
}

/** Null if the candidate is no longer there. */
export const candidateFile = (candidateId: string): Read<CandidateFile | null> => ({
  name: [TOPIC, 'file', candidateId],
  async load() {
    const { data } = await getDataClient()
      .rpc('recruitment_candidate_file', { p_candidate_id: candidateId })
      .throwOnError();
    // A missing candidate is told apart here, because `mapFile` takes the answer apart at once and
    // would fail on null.
    return data === null ? null : mapFile(data as unknown as FileAnswer);
  },
});

/**
 * Keeps the order of the lists as the procedure returns them; nothing is sorted here. A missing
 * request stays null, while the three lists must be present, even if empty.
 */
function mapFile({ candidate: row, request, ...answer }: FileAnswer): CandidateFile {
  return {
    candidate: {
      ...mapSummary(row),
      firstName: row.first_name,
      lastName: row.last_name,
      resume: row.resume,
      certLic: row.cert_lic,
      ref1Name: row.ref1_name,
      ref1Email: row.ref1_email,
      ref1Phone: row.ref1_phone,
      ref2Name: row.ref2_name,
      ref2Email: row.ref2_email,
      ref2Phone: row.ref2_phone,
      welcomeEmailSentAt: row.welcome_email_sent_at,
      rejectionEmailSentAt: row.rejection_email_sent_at,
      onboardedUserId: row.onboarded_user_id,
    },
    activity: answer.activity.map((entry) => ({
      id: entry.id,
      eventType: entry.event_type,
      payload: entry.payload,
      actorName: entry.actor_name,
      createdAt: entry.created_at,
    })),
    interviews: answer.interviews.map((interview) => ({
      id: interview.id,
      status: interview.status,
      googleMeetUrl: interview.google_meet_url,
      startTime: interview.start_time,
      endTime: interview.end_time,
      interviewer: interview.interviewer,
    })),
    request: request && { id: request.id, expiresAt: request.expires_at, slotCount: request.slot_count },
    otherApplications: answer.other_applications.map(mapSummary),
  };
}

/** What a list knows of a candidate before their file is loaded. */
export type KnownCandidate = Pick<Candidate, 'id' | 'fullName'> & Partial<Pick<Candidate, 'status'>>;

/**
 * Kept apart from the name of `candidateFile`, so that these few fields are never taken for a
 * loaded file.
 */
const knownName = (candidateId: string) => [TOPIC, 'known', candidateId] as const;

/** Keeps what the candidate's file shows until it is loaded. */
export function rememberCandidate(candidate: KnownCandidate): void {
  // Writes to the cache without asking the server. A later call for the same candidate replaces
  // the earlier entry.
  queries.setQueryData<KnownCandidate>(knownName(candidate.id), candidate);
}

/**
 * Undefined if no list has remembered this candidate, for instance when the page is opened
 * directly, so callers must be able to do without it.
 */
export const knownCandidate = (candidateId: string): KnownCandidate | undefined =>
  queries.getQueryData<KnownCandidate>(knownName(candidateId));

export async function updateCandidateStatus(candidateId: string, status: string): Promise<void> {
  // Sets a fixed status rather than moving one step on, so a second delivery asks for the same
  // result.
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('update_candidate_status', { p_candidate_id: candidateId, p_new_status: status })
      .throwOnError(),
  );
  changed(TOPIC);
}

/** A note that is sent again with the same id is stored only once. */
export async function addCandidateNote(candidateId: string, text: string, id = randomUuid()): Promise<void> {
  // The default id is drawn once per call, outside this function, so all attempts made here carry
  // the same one. A caller that tries again by itself must pass its own id, since a new call would
  // draw a new one and store a second note.
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('add_candidate_note', { p_candidate_id: candidateId, p_text: text.trim(), p_id: id })
      .throwOnError(),
  );
  changed(TOPIC);
}

export async function rejectCandidate(candidateId: string, sendEmail: boolean): Promise<void> {
  await sendAgainIfLost(() =>
    invokeRecruitmentFunction('recruitment-reject-candidate', {
      candidate_id: candidateId,
      send_email: sendEmail,
    }),
  );
}

/**
 * Empty optional texts count as not given, and permissions that are left out as refused.
 */
export interface OnboardCandidateInput {
  candidateId: string;
  firstName: string;
  lastName: string;
  email: string;
  phone?: string;
  state?: string;
  primaryRole?: string;
  userLevel: number;
  pCharting?: boolean;
  pScheduling?: boolean;
  pEventOps?: boolean;
}

/** Makes a login for an applicant, and mails them how to begin. */
export async function onboardCandidate(input: OnboardCandidateInput): Promise<void> {
  // Undefined fields vanish from the JSON, so an empty phone, state or role isn't sent at all. The
  // permissions are always sent, as false unless they were given. Unlike a rejection, this isn't
  // wrapped in `sendAgainIfLost`, and a failure goes straight to the caller.
  await invokeRecruitmentFunction('onboard-user', {
    first_name: input.firstName,
    last_name: input.lastName,
    email: input.email,
    phone: input.phone || undefined,
    state: input.state || undefined,
    primary_role: input.primaryRole || undefined,
    user_level: input.userLevel,
    p_charting: input.pCharting ?? false,
    p_scheduling: input.pScheduling ?? false,
    p_event_ops: input.pEventOps ?? false,
    candidate_id: input.candidateId,
  });
  // Reached only if the call succeeded. The new login belongs in the list of accounts.
  changed('accounts');
}

/** The address that opens a document. For files in our own storage, this is a link that expires. */
export async function resolveCandidateDocUrl(reference: string): Promise<string> {
  // Full addresses and embedded data are returned as they are. The test must come first, because
  // whatever passes it and doesn't begin with two slashes is taken for a path in storage.
  if (/^(data:|https?:\/\/)/.test(reference)) return reference;
  // An address that begins with two slashes lacks only its protocol and gets `https:` in front.
  // Anything else is signed as a path in `candidate-files`, and since that link expires it should
  // be fetched when needed and not stored.
  return reference.startsWith('//') ? `https:${reference}` : signedLink('candidate-files', reference);
}
