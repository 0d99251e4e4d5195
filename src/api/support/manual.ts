/*
 * Decides which chapters and articles of the manual a reader gets, and finds articles by text. The
 * short lines in `CHAPTER_LINES` are expanded to full chapters when the module loads.
 * `filterVisibleManual` then joins these with the loaded articles through the chapter key in an
 * article's metadata, and asks the two `VisibleTo` functions about the reader's level and
 * permissions. Metadata is stored data of unknown shape, so it is read through functions that put
 * it in order first. The search works apart from this and doesn't check who may read.
 */
import type Ionicons from '@expo/vector-icons/Ionicons';

import { onceFor } from '@/lib/state/onceFor';

import type { UserProfile } from '../userProfile';

import type { SupportItem } from './items';

type IconName = keyof typeof Ionicons.glyphMap;

export interface ManualChapterDef {
  /** Articles name their chapter by this key. */
  key: string;
  title: string;
  subtitle: string;
  icon: IconName;
  order: number;
  requiredLevel: number;
  requiredFlags: readonly GateableFlag[];
}

/** The permissions that an article can ask for, in the order in which they are offered. */
export const MANUAL_FLAG_LABELS = {
  charting: 'Charting',
  chartAuditing: 'Chart Auditing',
  eventOps: 'Event Ops',
  dispatchConsole: 'Dispatch Console',
  projectHubAccess: 'Project Hub Access',
  hydration: 'Hydration',
  payroll: 'Payroll',
  planning: 'Planning & Tasks',
  recruitment: 'Recruitment',
  scheduling: 'Scheduling',
  timeReview: 'Time Review',
  uniformMgmt: 'Uniform Mgmt',
  fieldTerminal: 'Field Terminal',
  messagingStandard: 'Messaging',
  canGiveAdmin: 'Can Give Admin',
  manageUsers: 'Manage Users',
  expenseReporting: 'Expense Reporting',
  expenseReview: 'Expense Review',
  timeTracking: 'Time Tracking',
  fullHub: 'Full Hub',
  betaTester: 'Beta Tester',
} as const satisfies Partial<Record<keyof UserProfile, string>>;

export type GateableFlag = keyof typeof MANUAL_FLAG_LABELS;

export const MANUAL_GATEABLE_FLAGS = Object.keys(MANUAL_FLAG_LABELS) as GateableFlag[];
/**
 * A set of strings, so that any stored text can be looked up. It holds just the listed keys: a
 * text such as `toString` isn't taken for a permission, as it would be with `in`.
 */
const gateable: ReadonlySet<string> = new Set(MANUAL_GATEABLE_FLAGS);

export const isGateable = (flag: string): flag is GateableFlag => gateable.has(flag);

/**
 * The optional parts go by position, so a line that names a permission must give a level before
 * it.
 */
type ChapterLine = [
  key: string,
  title: string,
  subtitle: string,
  icon: IconName,
  requiredLevel?: number,
  requiredFlag?: GateableFlag,
];

const CHAPTER_LINES: ChapterLine[] = [
  ['getting-started', 'Getting Started', 'New here? Start with the basics', 'rocket-outline'],
  ['dashboard', 'Your Dashboard', 'Reading your home view', 'home-outline'],
  ['shifts', 'Your Shifts', 'Upcoming, open, trades, history', 'calendar-outline'],
  ['comms', 'Communications', 'DMs, groups, channels, SMS', 'chatbubbles-outline'],
  ['profile', 'Your Profile', 'Details, training, orders, ID', 'person-outline'],
  ['settings', 'App Settings', 'Theme, notifications, biometric', 'settings-outline'],
  ['charting', 'Charting', 'Patient charts, vitals, treatments', 'document-text-outline', 2, 'charting'],
  ['project-hub', 'Project Hub', 'Browse and sign up for events', 'briefcase-outline'],
  ['scheduling', 'Scheduling', 'Create events, shifts, venues', 'today-outline', 3, 'scheduling'],
  ['ops', 'Operations & Dispatch', 'Event admin, dispatch, incidents', 'pulse-outline', 4, 'eventOps'],
  ['uniforms-admin', 'Uniform Management', 'Org-wide uniform orders', 'shirt-outline', 5, 'uniformMgmt'],
  ['recruitment', 'Recruitment', 'Candidate pipeline and review', 'people-outline', 3, 'recruitment'],
  ['time-expenses', 'Time & Expenses', 'Submit, review, approve', 'cash-outline'],
  [
    'user-mgmt',
    'User & Group Management',
    'Admin user editing and groups',
    'shield-checkmark-outline',
    4,
    'manageUsers',
  ],
  ['style-editor', 'Brand & Style', 'Customize logos and colors', 'color-palette-outline', 6],
  ['support-admin', 'Support Hub Admin', 'Edit support content & FAQ', 'help-buoy-outline', 6],
];

/**
 * The place in the list sets the order, so moving a line moves the chapter. Charting stands
 * seventh and becomes order 7, level 2, flags `['charting']`; a line that ends with its icon gets
 * level 1 and no flags.
 */
export const MANUAL_CHAPTERS: readonly ManualChapterDef[] = CHAPTER_LINES.map(
  ([key, title, subtitle, icon, requiredLevel = 1, flag], index) => ({
    key,
    title,
    subtitle,
    icon,
    order: index + 1,
    requiredLevel,
    requiredFlags: flag ? [flag] : [],
  }),
);

/**
 * The keys are `unknown` so that a raw `metadata.chapter` can be looked up without a cast. A value
 * that is no chapter's key gives undefined.
 */
export const MANUAL_CHAPTER_BY_KEY: ReadonlyMap<unknown, ManualChapterDef> = new Map(
  MANUAL_CHAPTERS.map((chapter) => [chapter.key, chapter]),
);

export interface ManualChapterGroup {
  chapter: ManualChapterDef;
  /** Those that the reader may see. */
  articles: SupportItem[];
}

/** Also reads a level that is stored as a text. */
export function requiredLevelOf({ metadata }: Pick<SupportItem, 'metadata'>): number {
  // `'3'` gives 3. A missing or null level gives 1, and so does what isn't a whole number from 1
  // up, such as 0, 2.5 or `'high'`.
  const level = Number(metadata?.requiredLevel ?? 1);
  return Number.isInteger(level) && level >= 1 ? level : 1;
}

/** Also permissions that this app doesn't know: nobody has those. */
export function requiredFlagsOf({ metadata }: Pick<SupportItem, 'metadata'>): string[] {
  // Wrapping and flattening lets a single text pass as well as a list: `'charting'` and
  // `['charting']` both give `['charting']`, and null gives an empty list.
  return [metadata?.requiredFlags ?? []].flat().map(String);
}

/**
 * Each permission that the article names is needed, not just one of them. `isGateable` comes
 * first: a name that isn't in `MANUAL_FLAG_LABELS` hides the article even if the profile has a
 * field of that name set to true.
 */
export function articleVisibleTo(article: SupportItem, profile: UserProfile | null, level: number): boolean {
  return (
    profile !== null &&
    level >= requiredLevelOf(article) &&
    requiredFlagsOf(article).every((flag) => isGateable(flag) && profile[flag] === true)
  );
}

/** A chapter is hidden from people who may read none of its articles. */
export function chapterVisibleTo(
  chapter: ManualChapterDef,
  articles: readonly SupportItem[],
  profile: UserProfile | null,
  level: number,
): boolean {
  // With no articles `some` is false, so an empty chapter is hidden too.
  return (
    profile !== null &&
    level >= chapter.requiredLevel &&
    chapter.requiredFlags.every((flag) => profile[flag] === true) &&
    articles.some((article) => articleVisibleTo(article, profile, level))
  );
}

export function filterVisibleManual(
  articles: readonly SupportItem[],
  chapters: readonly ManualChapterDef[],
  profile: UserProfile | null,
  level: number,
): ManualChapterGroup[] {
  // Sorts a copy, because `sort` would change the caller's list. The articles of a chapter keep
  // the order in which they came, and one whose chapter isn't in `chapters` appears nowhere.
  return [...chapters]
    .sort((a, b) => a.order - b.order)
    .map((chapter) => ({
      chapter,
      articles: articles.filter(
        (article) => article.metadata?.chapter === chapter.key && articleVisibleTo(article, profile, level),
      ),
    }))
    .filter((group) => chapterVisibleTo(group.chapter, group.articles, profile, level));
}

/** Long articles are put in lower case once, not at each key that is typed. */
const searchedTexts = onceFor(({ title, subtitle, body, metadata }: SupportItem): string => {
  const tags = Array.isArray(metadata?.tags) ? metadata.tags : [];
  // The line break keeps a match from running out of one text into the next: the title "Radio"
  // before the subtitle "Check" isn't found by "radiocheck".
  return [title, subtitle, body, ...tags].map((text) => String(text ?? '').toLowerCase()).join('\n');
});

/** Call this before somebody types, so that their first letter doesn't wait for it. */
export function prepareSearch(articles: readonly SupportItem[]): void {
  articles.forEach(searchedTexts);
}

export function articleMatchesSearch(article: SupportItem, query: string): boolean {
  // A blank query matches every article. Only the outer spaces are dropped; those between words
  // must match exactly.
  const needle = query.trim().toLowerCase();
  return !needle || searchedTexts(article).includes(needle);
}
