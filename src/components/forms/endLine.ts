import { Keyboard, type TextInput } from 'react-native';

/** Closes the keyboard after a note: it would cover the log. */
export const endLine = (_field: TextInput | null): void => Keyboard.dismiss();
