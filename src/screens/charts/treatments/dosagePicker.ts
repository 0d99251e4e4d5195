import { textEditor, type Picker } from '@/components/editors/pickers';

/** Returns the dose as the text editor returns a typed text. */
export const dosagePicker: Picker<'DosagePicker', string> = { ...textEditor, route: 'DosagePicker' };
