import type { TextInput } from 'react-native';

/** Keeps the cursor in the field after a note, so that people at a computer can type the next one at once. */
export const endLine = (field: TextInput | null): void => field?.focus();
