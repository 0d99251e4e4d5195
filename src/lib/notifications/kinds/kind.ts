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
 * What a tap on a notification opens. "home" is the dashboard, and "stay" opens nothing. "survey" must be looked up first.
 * "feedReview" shows the posts that await review.
 */
export type Opening = Target | 'home' | 'stay' | 'survey' | 'feedReview';

type Data<Field extends string> = Partial<Record<Field | 'type' | 'subtype' | 'screen', string>>;

export interface ToastWords {
  title: string;
  body: string;
  /** An emoji, or a person whose initials are shown. */
  icon: { emoji: string } | { person: string };
  badge?: string;
  /** What a tap on the toast opens, where that differs from the push and the notification center. */
  opens?: Target;
}

/** Everything the app knows of one kind of notification. */
export interface Kind<Field extends string = string, Choice = string | null> {
  /** The group in the notification center and in people's settings. */
  category: string;
  /** The icon in the notification center. A number sign stands for the firm's text channels. */
  icon: keyof typeof Ionicons.glyphMap | '#';
  tier: ToastTier;
  /** The names of the data that such a notification may carry beside type, subtype and screen. */
  fields: readonly Field[];
  /**
   * The setting by which people choose how they hear of this kind, as in the table of `@sentrova/api`; null if there is
   * none.
   */
  choice: Choice;
  open: Opening | ((data: Data<Field>, from: 'push' | 'centre') => Opening);
  /**
   * The words of the app's own toast, which shows while the app is in front. A kind without them shows as a banner of the
   * system, unless `isToldByApp` is set.
   */
  toast?: (data: Data<Field>) => ToastWords;
  /** The system's banner shows this kind, although it has words for a toast. */
  leftToSystem?: true;
  /** While the app is in front, it shows this kind in a way of its own, with its own sound. */
  isToldByApp?: true;
}

type ChoiceOf<Name> = Name extends keyof NoticeChoices ? NoticeChoices[Name] : null;

/**
 * The kinds of one area by their type, or by type and subtype ("feed/like"). A kind that is named like a category stands for
 * all other notifications of that category.
 */
export function kinds<Fields extends Record<string, string>>(table: {
  [Name in keyof Fields]: Kind<Fields[Name], ChoiceOf<Name>>;
}) {
  return table;
}

/** How much of a text a banner shows, in letters. */
export const MAX_TEXT_LENGTH = 120;
