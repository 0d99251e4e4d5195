import type { TextInput } from 'react-native';

/** Whoever has a keyboard of their own types the next line at once. */
export const endLine = (field: TextInput | null): void => field?.focus();
