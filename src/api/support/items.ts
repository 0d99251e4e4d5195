import type { Database, Json } from '@sentrova/api';

import { allRows } from '@/services/data/allRows';
import { sendAgainIfLost, throwUnlessKnown } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { writeUnlessChanged } from '@/services/unsent/writeUnlessChanged';
import { getDataClient } from '@/services/supabaseData';

import { SUPPORT_SECTION_LABELS, type SupportSection } from './sections';

export interface SupportItem {
  id: string;
  section: SupportSection;
  title: string;
  subtitle: string | null;
  body: string | null;
  /** What only items of this section have. */
  metadata: Record<string, unknown>;
  displayOrder: number;
  active: boolean;
}

export type SupportContent = Record<SupportSection, SupportItem[]>;

export type SupportItemInput = Pick<SupportItem, 'section' | 'title' | 'active'> &
  Partial<Pick<SupportItem, 'subtitle' | 'body' | 'metadata'>>;

export type SupportItemChanges = Partial<Omit<SupportItem, 'id' | 'section'>>;

const COLUMNS = 'id, section, title, subtitle, body, metadata, display_order, active';

type Row = Pick<
  Database['public']['Tables']['support_items']['Row'],
  'id' | 'section' | 'title' | 'subtitle' | 'body' | 'metadata' | 'display_order' | 'active'
>;

const toItem = (row: Row): SupportItem => ({
  id: row.id,
  section: row.section as SupportSection,
  title: row.title,
  subtitle: row.subtitle,
  body: row.body,
  metadata: (row.metadata ?? {}) as Record<string, unknown>,
  displayOrder: row.display_order,
  active: row.active,
});

const toColumns = ({ title, subtitle, body, metadata, displayOrder, active }: SupportItemChanges) => ({
  title,
  subtitle,
  body,
  metadata: metadata as Json | undefined,
  display_order: displayOrder,
  active,
});

export const supportContent: Read<SupportContent> = {
  name: ['support', 'hub'],
  load: fetchSupportItems,
  isKept: true,
};

/** The active items by section. The manual's articles are long, and come with `fetchManualArticles`. */
export async function fetchSupportItems(): Promise<SupportContent> {
  const rows = await allRows((from, to) =>
    inOrder(getDataClient().from('support_items').select(COLUMNS))
      .eq('active', true)
      .neq('section', 'manual')
      .range(from, to)
      .throwOnError(),
  );
  const content = Object.fromEntries(
    Object.keys(SUPPORT_SECTION_LABELS).map((section) => [section, [] as SupportItem[]]),
  ) as SupportContent;
  for (const item of rows.map(toItem)) content[item.section]?.push(item);
  return content;
}

export const manualArticles: Read<SupportItem[]> = {
  name: ['support', 'manual'],
  load: fetchManualArticles,
  isKept: true,
};

/** All active articles. `filterVisibleManual` picks those that somebody may see. */
export async function fetchManualArticles(): Promise<SupportItem[]> {
  const rows = await allRows((from, to) =>
    inOrder(getDataClient().from('support_items').select(COLUMNS))
      .eq('active', true)
      .eq('section', 'manual')
      .range(from, to)
      .throwOnError(),
  );
  return rows.map(toItem);
}

/** The items of a section for its editors, also the hidden ones. */
export const sectionItems = (section: SupportSection): Read<SupportItem[]> => ({
  name: ['support', 'section', section],
  async load() {
    const rows = await allRows((from, to) =>
      inOrder(getDataClient().from('support_items').select(COLUMNS))
        .eq('section', section)
        .range(from, to)
        .throwOnError(),
    );
    return rows.map(toItem);
  },
  follows: [{ table: 'support_items', filter: `section=eq.${section}` }],
});

/** As it is stored now. Null when it has been deleted. */
export async function fetchSupportItem(id: string): Promise<SupportItem | null> {
  const { data } = await getDataClient()
    .from('support_items')
    .select(COLUMNS)
    .eq('id', id)
    .maybeSingle()
    .throwOnError();
  return data && toItem(data);
}

/** How many items of each section are active. */
export const activeCounts: Read<Partial<Record<SupportSection, number>>> = {
  name: ['support', 'counts'],
  async load() {
    const rows = await allRows((from, to) =>
      getDataClient()
        .from('support_items')
        .select('section')
        .eq('active', true)
        .order('id')
        .range(from, to)
        .throwOnError(),
    );
    const counts: Partial<Record<string, number>> = {};
    for (const { section } of rows) counts[section] = (counts[section] ?? 0) + 1;
    return counts;
  },
};

/** Items that an older app has put at the same place still come in one order everywhere. */
function inOrder<Query extends { order(column: string): Query }>(query: Query): Query {
  return query.order('display_order').order('created_at').order('id');
}

/** Adds an item at the end of its section. If there is an item with this id already, it stays as it is. */
export async function createSupportItem(input: SupportItemInput, id: string): Promise<{ id: string }> {
  const { metadata = {}, ...texts } = input;
  const { error } = await getDataClient()
    .from('support_items')
    .insert({ id, ...texts, metadata: metadata as Json });
  throwUnlessKnown(error);
  changed('support');
  return { id };
}

/** Fails if the item no longer exists: what somebody wrote would be lost. For `asRead` see `writeUnlessChanged`. */
export async function updateSupportItem(
  id: string,
  changes: SupportItemChanges,
  asRead?: SupportItem,
): Promise<void> {
  const read = asRead && toColumns(asRead);
  const isThere = await writeUnlessChanged('support_items', id, toColumns(changes), read);
  if (!isThere) throw new Error('This item no longer exists.');
  changed('support');
}

export async function deleteSupportItem(id: string): Promise<void> {
  await sendAgainIfLost(() => getDataClient().from('support_items').delete().eq('id', id).throwOnError());
  changed('support');
}

/** Puts the items of a section into this order, all of them or none. */
export async function reorderSupportItems(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return;
  await getDataClient()
    .rpc('order_support_items', { p_ids: [...ids] })
    .throwOnError();
  changed('support');
}
