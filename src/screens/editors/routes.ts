import type { KeyboardTypeOptions } from 'react-native';

import { risingCard } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { DateTimeEditorScreen } from './DateTimeEditorScreen';
import { TextEditorScreen } from './TextEditorScreen';
import { SearchPickerScreen } from './SearchPickerScreen';
import { SignatureScreen } from './SignatureScreen';

/** `usePicker` opens these and takes their answer; `DateTimeRow` opens the date and time editor. */
export type EditorRoutes = {
  TextEditor: {
    title: string;
    fieldKey: string;
    initialValue: string;
    placeholder?: string;
    /** Under which a text that isn't handed back yet stays on the phone. */
    draftKey?: string;
    /** See `OwnText`. */
    wholeAs?: string;
    /** The field that hears each letter: see `useTyping`. */
    typedFor?: string;
    /** The field that saves the text while it is still open here, and so loses none: see `saveTyped`. */
    savedFor?: string;
    /** The screen with the field: see `useIsFieldGone`. */
    openedBy?: string;
    /** On, unless told otherwise. */
    multiline?: boolean;
    keyboardType?: KeyboardTypeOptions;
    /** Also shows how much of it is used. */
    maxLength?: number;
  };
  DateTimeEditor: {
    title: string;
    /** An instant; the current one for an empty field. */
    initialValue: string;
    /** The whole name of the route parameter that is handed back: "_edited_start". */
    fieldKey: string;
    /** Whose clocks count; the device's own, unless told otherwise. */
    timeZone?: string;
    /** Instants outside these aren't accepted. */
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
    /** What one signs. */
    legalText?: string;
    /** Somebody else signs than who is signed in, whose saved signature then isn't offered. */
    isOthers?: boolean;
    /** Strokes as path text, unless told otherwise. */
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
    // A stroke from the edge would go back.
    options: { ...risingCard, gestureEnabled: false },
  },
};
