import type { KeyboardTypeOptions } from 'react-native';

import type { Routes } from '../../lib/routes';

export type EditorRoutes = {
  TextEditor: {
    title: string;
    /** Names the field to its opener, which takes the text with `useEditedField`. */
    fieldKey: string;
    initialValue: string;
    placeholder?: string;
    /** On, unless told otherwise. */
    multiline?: boolean;
    keyboardType?: KeyboardTypeOptions;
    /** Also shows how much of it is used. */
    maxLength?: number;
  };
};

export const editorRoutes: Routes<EditorRoutes> = {
  TextEditor: {
    getComponent: () => require('./TextEditorScreen').TextEditorScreen,
    options: { animation: 'default' },
  },
};
