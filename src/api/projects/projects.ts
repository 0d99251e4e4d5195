/*
 * Feeds the project hub, a single project's page and its notes from Supabase, and writes changes
 * back. The exported reads pair a cache name with a loader and with the tables whose live changes
 * concern them, and rows in database spelling pass through `mapProjectRow` on their way to the hub
 * and the detail. A live change to the hub goes to `takeProject` first, which patches the cached
 * pages or answers false. Writes call `changed` with the names of the affected reads once the
 * server has accepted them, so those names must stay in step with the reads.
 */
import type { InfiniteData } from '@tanstack/react-query';

import type { LiveChange } from '@/services/data/live';
import { sendAgainIfLost, throwUnlessKnown } from '@/services/unsent/lostAnswer';
import { changed, queries, type PagedRead, type Read, type ReadName } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** A client's request for medical coverage, as the hub lists it. */
export interface Project {
  id: string;
  projectNumber: number | null;
  /**
   * Null only if there is neither a name nor a number to stand in for it, see `mapProjectRow`.
   */
  projectName: string | null;
  clientName: string | null;
  stateAbbr: string | null;
  venueName: string | null;
  eventType: string | null;
  projectStatus: string | null;
  paymentStatus: string | null;
  createdAt: string;
  /** Calendar days. */
  startDate: string | null;
  endDate: string | null;
}

export interface ProjectService {
  id: string;
  serviceName: string;
  quantity: number;
}

export interface ProjectDate {
  id: string;
  date: string;
  startTime: string | null;
  endTime: string | null;
  services: ProjectService[];
}

export interface ProjectDetail extends Project {
  venueAddress: string | null;
  /** As it was typed, where that is no number. */
  guestCount: number | string | null;
  includeLgbtq: boolean;
  includeHydration: boolean;
  contactName: string | null;
  contactEmail: string | null;
  contactPhone: string | null;
  notes: string | null;
  onSiteContact: string | null;
  onSitePhone: string | null;
  billingName: string | null;
  billingPhone: string | null;
  billingEmail: string | null;
  dates: ProjectDate[];
}

/**
 * `confirmed` takes in published projects too, as `COUNTED` shows.
 */
export interface ProjectCounts {
  new: number;
  inProgress: number;
  confirmed: number;
  covered: number;
  all: number;
}

/** The first line of the hub says how much there is of each status; the others are projects. */
export type HubLine = { counts: ProjectCounts } | { project: Project };

const FIRST_PAGE = 20;
/** Larger than the first page: each new project reloads all pages that the user has scrolled through. */
const NEXT_PAGES = 100;

/**
 * The newest first. Texts such as "1042", "#1042" and "NY-1042" find a project by its number, others by its own or its
 * client's name.
 */
export const projectHub = (search: string, status?: string): PagedRead<HubLine> => ({
  name: ['projects', search, status ?? null],
  follows: [{ table: 'projects' }],
  take: (change) => takeProject(['projects', search, status ?? null], change),
  async loadPage(cursor) {
    // The cursor is the creation time and id of the last project shown, joined by a space, so
    // neither part may contain one. Without a cursor both are undefined and the list starts at the
    // top.
    const [createdAt, id] = cursor?.split(' ') ?? [];
    const size = cursor ? NEXT_PAGES : FIRST_PAGE;
    const { data } = await getDataClient()
      .rpc('project_hub', {
        p_search: search,
        p_status: status,
        p_limit: size,
        p_created_at: createdAt,
        p_id: id,
      })
      .throwOnError();
    // The first row may bring the counts without a project. Such rows must go before the size is
    // compared and the cursor is built, or a null id could end up in the cursor.
    const projects = data.filter((row) => row.id);
    // A full page means there may be more: 20 projects on the first page give a cursor, 19 end the
    // list. If exactly 20 exist, one more page is loaded and comes back without projects.
    const last = projects.at(-1);
    // Read from the unfiltered rows, because the row with the counts may be one that was just
    // dropped. If there are no rows or no counts, the page simply has no line for them.
    const counts = data[0]?.counts as unknown as ProjectCounts | null | undefined;
    return {
      rows: [...(counts ? [{ counts }] : []), ...projects.map((row) => ({ project: mapProjectRow(row) }))],
      next: last && projects.length === size ? `${last.created_at} ${last.id}` : null,
    };
  },
});

/** Shows a changed project in the list and the counts. False if the list must be loaded instead. */
function takeProject(name: ReadName, { event, row }: LiveChange): boolean {
  const shown = queries.getQueryData<InfiniteData<{ rows: HubLine[] }>>(name);
  // The project as it is cached now. Its old status and names are needed below to tell what the
  // change does to the list.
  const before = shown?.pages
    .flatMap(({ rows }) => rows)
    .flatMap((line) => ('project' in line ? [line.project] : []))
    .find(({ id }) => id === row?.id);
  // Only an update of a project that is already loaded can be patched in place. While this very
  // list is being fetched the patch is refused too, since the arriving pages would replace it and
  // might have been read before the change.
  if (event !== 'UPDATE' || !shown || !before || queries.isFetching({ queryKey: name, exact: true }))
    return false;
  // The changed row may come without `starts` and `ends`, which `mapProjectRow` would turn into
  // null, so the dates already shown are kept.
  const { startDate, endDate } = before;
  const after = { ...mapProjectRow(row as unknown as ProjectRow), startDate, endDate };
  const [, search, status] = name;
  // In a list filtered by status, a project with a new status may no longer belong.
  if (status && after.projectStatus !== before.projectStatus) return false;
  // A new name can make a project drop out of the search results. The names are compared after
  // mapping, so for a project without a name a new number counts as a new name.
  if (search && (after.projectName !== before.projectName || after.clientName !== before.clientName))
    return false;

  const taken = (line: HubLine): HubLine => {
    // Compares by identity, so exactly the object found above is replaced and the other lines stay
    // the same objects.
    if ('project' in line) return line.project === before ? { project: after } : line;
    // A copy, because the cached object must not be altered in place.
    const counts = { ...line.counts };
    // A move from "New" to "In Progress" takes one from `new` and adds one to `inProgress`. From
    // "Confirmed" to "Published" both fall on `confirmed`, which ends up unchanged. `all` needs no
    // step, as an update neither adds nor removes a project.
    const [from, to] = [before, after].map(
      ({ projectStatus }) => COUNTED[projectStatus?.toLowerCase() ?? ''],
    );
    if (from) counts[from]--;
    if (to) counts[to]++;
    return { counts };
  };
  const pages = shown.pages.map((page) => ({ ...page, rows: page.rows.map(taken) }));
  // Keeps the time of the last real load. Otherwise the patch would make the whole list look
  // freshly loaded and put off its next reload.
  queries.setQueryData(name, { ...shown, pages }, { updatedAt: queries.getQueryState(name)?.dataUpdatedAt });
  return true;
}

/**
 * Keys are in lower case because `takeProject` lowers the status before looking it up. A status
 * that isn't listed, or null, moves no count.
 */
const COUNTED: Partial<Record<string, keyof ProjectCounts>> = {
  new: 'new',
  'in progress': 'inProgress',
  confirmed: 'confirmed',
  published: 'confirmed',
  covered: 'covered',
};

/**
 * The columns that the hub's procedure, a live change and `projects_view` have in common. Optional
 * ones need not be present in each of them.
 */
interface ProjectRow {
  id: string | null;
  project_number: number | null;
  project_name: string | null;
  client_name: string | null;
  state_abbr: string | null;
  venue_name: string | null;
  venue_address?: string | null;
  event_type: string | null;
  project_status: string | null;
  payment_status: string | null;
  created_at: string | null;
  starts?: string | null;
  ends?: string | null;
}

/** A project without a name goes by its number. */
export function mapProjectRow(row: ProjectRow): Project {
  return {
    id: row.id!,
    projectNumber: row.project_number,
    projectName: row.project_name?.trim() || numberLabel(row.state_abbr, row.project_number) || null,
    clientName: row.client_name,
    stateAbbr: row.state_abbr,
    venueName: row.venue_name ?? row.venue_address ?? null,
    eventType: row.event_type,
    projectStatus: row.project_status,
    paymentStatus: row.payment_status,
    createdAt: row.created_at ?? new Date().toISOString(),
    startDate: row.starts ?? null,
    endDate: row.ends ?? null,
  };
}

/** NY-1042, or #1042 when nobody knows the state. */
export function numberLabel(state: string | null, number: number | null): string {
  // The empty text lets `mapProjectRow` fall through to null. Zero is treated like a missing
  // number.
  if (!number) return '';
  return state ? `${state}-${number}` : `#${number}`;
}

/** Null if there is no such project. */
export const projectDetail = (projectId: string): Read<ProjectDetail | null> => ({
  name: ['project', projectId],
  load: () => fetchProjectDetail(projectId),
  follows: [{ table: 'projects', filter: `id=eq.${projectId}` }],
});

export async function fetchProjectDetail(projectId: string): Promise<ProjectDetail | null> {
  const client = getDataClient();
  const { data: row } = await client
    .from('projects_view')
    .select('*')
    .eq('id', projectId)
    .maybeSingle()
    .throwOnError();
  if (!row) return null;
  const sessionId = row.source_session_id;
  // The session and its days don't depend on each other and load together. Without a session both
  // stay undefined, and the fields taken from them below become null and the days an empty list.
  const [session, dates] = sessionId
    ? await Promise.all([
        client.from('rs_sessions').select('*').eq('id', sessionId).maybeSingle().throwOnError(),
        client
          .from('rs_dates')
          .select('id, date, start_time, end_time, rs_services(id, service_name, quantity)')
          .eq('session_id', sessionId)
          .order('date')
          .order('start_time')
          .throwOnError(),
      ])
    : [];
  const asked = session?.data;
  // Loosely typed JSON: the cast checks nothing, and a missing key reads as undefined.
  const more = (asked?.raw_bubble_data ?? {}) as Partial<Record<string, string | null>>;
  // Must keep the order of the query, by date and then start time, because the first and last
  // entries become the project's start and end.
  const days = (dates?.data ?? []).map((day) => ({
    id: day.id,
    date: day.date,
    startTime: day.start_time,
    endTime: day.end_time,
    services: day.rs_services.map(({ id, service_name, quantity }) => ({
      id,
      serviceName: service_name,
      quantity: quantity ?? 0,
    })),
  }));
  return {
    ...mapProjectRow(row),
    startDate: days[0]?.date ?? null,
    endDate: days.at(-1)?.date ?? null,
    venueAddress: row.venue_address,
    guestCount: row.guest_count ?? more.expected_attendance ?? null,
    includeLgbtq: row.include_lgbtq ?? false,
    includeHydration: row.include_hydration ?? false,
    contactName: asked?.contact_name ?? null,
    contactEmail: asked?.contact_email ?? null,
    contactPhone: asked?.contact_phone ?? null,
    notes: asked?.notes ?? null,
    onSiteContact: more.on_site_contact ?? null,
    onSitePhone: more.on_site_phone ?? null,
    billingName: more.billing_name ?? null,
    billingPhone: more.billing_phone ?? null,
    billingEmail: more.billing_email ?? null,
    dates: days,
  };
}

/**
 * The keys are column names and go into the update as they are. A field that is left out isn't
 * written.
 */
export interface ProjectChanges {
  project_status?: string;
  payment_status?: string;
  include_lgbtq?: boolean;
  include_hydration?: boolean;
}

/** The server adds a note about each new status. */
export async function updateProject(projectId: string, changes: ProjectChanges): Promise<void> {
  // Passed as a function so that each attempt builds a new request. Repeating it does no harm, as
  // it sets the same values. `single` turns an id that matches no row into an error, so the reads
  // below are then not refreshed.
  await sendAgainIfLost(() =>
    getDataClient()
      .from('projects')
      .update({ ...changes, updated_at: new Date().toISOString() })
      .eq('id', projectId)
      .select('id')
      .single()
      .throwOnError(),
  );
  changed('project', projectId);
  // A new status also brings a note from the server, so the notes are out of date as well.
  changed('project-notes', projectId);
  changed('projects');
}

export interface ProjectNote {
  id: string;
  authorName: string | null;
  noteText: string;
  isBySystem: boolean;
  createdAt: string;
}

/**
 * With the newest first, it is the oldest notes beyond this number that are left out.
 */
const MOST_NOTES = 500;

/** The newest first. */
export const projectNotes = (projectId: string): Read<ProjectNote[]> => ({
  name: ['project-notes', projectId],
  follows: [{ table: 'project_notes', filter: `project_id=eq.${projectId}` }],
  async load() {
    const { data } = await getDataClient()
      .from('project_notes')
      .select('id, author_name, note_text, note_type, created_at')
      .eq('project_id', projectId)
      .order('created_at', { ascending: false })
      .limit(MOST_NOTES)
      .throwOnError();
    return data.map((row) => ({
      id: row.id,
      authorName: row.author_name,
      noteText: row.note_text,
      isBySystem: row.note_type === 'system' || row.note_type === 'status_change',
      createdAt: row.created_at,
    }));
  },
});

/** The server adds the author's name. A note that is sent again with the same id is stored only once. */
export async function addProjectNote(projectId: string, text: string, id: string): Promise<void> {
  // Doesn't use `throwOnError`, so that the error comes back as a value and `throwUnlessKnown` can
  // decide whether it matters. For a repeat to be recognized, the caller must pass the same id
  // again.
  const { error } = await getDataClient()
    .from('project_notes')
    .insert({ id, project_id: projectId, note_text: text, note_type: 'manual' });
  throwUnlessKnown(error);
  changed('project-notes', projectId);
}
