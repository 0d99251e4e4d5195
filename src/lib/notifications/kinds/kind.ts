import type Ionicons from '@expo/vector-icons/Ionicons';
import type { NoticeChoices } from '@sentrova/api';

export type ToastTier = 'muted' | 'attention' | 'special' | 'urgent';

/** A screen with its parameters. */
export type Target = {
  [Name in keyof ReactNavigation.RootParamList]: undefined extends ReactNavigation.RootParamList[Name]
    ? { screen: Name; params?: ReactNavigation.RootParamList[Name] }
    : { screen: Name; params: ReactNavigation.RootParamList[Name] };
}[keyof ReactNavigation.RootParamList];

/**
 * What a tap opens. "home" is the dashboard and "stay" nothing at all: no screen has more to show. The other names stand
 * for screens that must be looked up first.
 */
export type Opening = Target | 'home' | 'stay' | 'survey' | 'feedReview';

type Data<Field extends string> = Partial<Record<Field | 'type' | 'subtype' | 'screen', string>>;

export interface ToastWords {
  title: string;
  body: string;
  /** A sign, or the name of the person whose initials stand in its place. */
  icon: { emoji: string } | { person: string };
  badge?: string;
  /** Where the toast opens something else than a push or a line of the notification centre. */
  opens?: Target;
}

/** Everything the app knows of one kind of notification. */
export interface Kind<Field extends string = string, Choice = string | null> {
  /** Where the notification centre and people's settings put it. */
  category: string;
  /** Of its line in the notification centre. A number sign stands for the channels of outside texts. */
  icon: keyof typeof Ionicons.glyphMap | '#';
  tier: ToastTier;
  /** What its data tells beside type, subtype and screen. */
  fields: readonly Field[];
  /** By which choice in the settings people decide how they hear of it, as in the table of `@sentrova/api`. */
  choice: Choice;
  open: Opening | ((data: Data<Field>, from: 'push' | 'centre') => Opening);
  /** The app's own toast while it is in front. Without one the system shows its banner. */
  toast?: (data: Data<Field>) => ToastWords;
  /** Has words for a toast, but the system's banner shows it. */
  leftToSystem?: true;
  /** While the app is in front it tells of this in its own way, with its own sound. */
  isToldByApp?: true;
}

type ChoiceOf<Name> = Name extends keyof NoticeChoices ? NoticeChoices[Name] : null;

/**
 * The kinds of one area by their type, or by type and subtype ("feed/like"). One that bears a category's name stands for
 * whatever else comes in that category.
 */
export function kinds<Fields extends Record<string, string>>(table: {
  [Name in keyof Fields]: Kind<Fields[Name], ChoiceOf<Name>>;
}) {
  return table;
}

const MAX_TEXT_LENGTH = 120;

export const shorten = (text: string, length = MAX_TEXT_LENGTH) => text.slice(0, length);
