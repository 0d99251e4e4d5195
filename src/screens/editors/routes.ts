import type { KeyboardTypeOptions } from 'react-native';

import { risingCard } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { DateTimeEditorScreen } from './DateTimeEditorScreen';
import { TextEditorScreen } from './TextEditorScreen';
import { SearchPickerScreen } from './SearchPickerScreen';
import { SignatureScreen } from './SignatureScreen';

/** `usePicker` opens the editors and takes what they hand back; `DateTimeRow` opens the date and time editor. */
export type EditorRoutes = {
  TextEditor: {
    title: string;
    fieldKey: string;
    initialValue: string;
    placeholder?: string;
    /** The key under which an unsaved text stays on the phone. */
    draftKey?: string;
    /** See `OwnText`. */
    wholeAs?: string;
    /** The field that hears each letter: see `useTyping`. */
    typedFor?: string;
    /** The field that saves the text before the editor closes, so that no text is lost: see `saveTyped`. */
    savedFor?: string;
    /** The screen with the field: see `useIsFieldGone`. */
    openedBy?: string;
    /** True by default. */
    multiline?: boolean;
    keyboardType?: KeyboardTypeOptions;
    /** True by default. */
    autoCorrect?: boolean;
    /** The editor also shows how much of the length is used. */
    maxLength?: number;
  };
  DateTimeEditor: {
    title: string;
    /** An instant; the current one for an empty field. */
    initialValue: string;
    /** The whole name of the route parameter that is handed back: "_edited_start". */
    fieldKey: string;
    /** The time zone in which the user sees and sets the time; the device's own by default. */
    timeZone?: string;
    /** Instants before `minValue` or after `maxValue` aren't accepted. */
    minValue?: string;
    maxValue?: string;
    /** See `TimePickerModal`. */
    minuteStep?: number;
  };
  SearchPicker: {
    title: string;
    searchType: 'state' | 'venue' | 'event' | 'staff' | 'project';
    fieldKey: string;
    placeholder?: string;
    initialQuery?: string;
    /** Only venues in this state, by its abbreviation or name. */
    filterState?: string;
    /** The venue that staff are picked for. */
    venueBubbleId?: string;
    /** Hands back a list of ids. */
    multiSelect?: boolean;
    selectedIds?: string[];
    includePastEvents?: boolean;
  };
  SignatureScreen: {
    title: string;
    fieldKey: string;
    /** The text that the user signs. */
    legalText?: string;
    /** Somebody other than the signed-in user signs, so the user's saved signature isn't offered. */
    isOthers?: boolean;
    /** By default, the strokes as path text. */
    outputFormat?: 'svg' | 'png';
  };
};

export const editorRoutes: Routes<EditorRoutes> = {
  TextEditor: {
    getComponent: () => TextEditorScreen,
    options: { animation: 'default' },
  },
  DateTimeEditor: { getComponent: () => DateTimeEditorScreen },
  SearchPicker: { getComponent: () => SearchPickerScreen },
  SignatureScreen: {
    getComponent: () => SignatureScreen,
    // A stroke that begins at the screen's edge would count as the gesture to go back.
    options: { ...risingCard, gestureEnabled: false },
  },
};
