import { textEditor, type Picker } from '@/components/editors/pickers';

/** It answers as if the dose had been typed. */
export const dosagePicker: Picker<'DosagePicker', string> = { ...textEditor, route: 'DosagePicker' };
