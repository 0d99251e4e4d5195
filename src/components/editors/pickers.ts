import type { ResultSlot } from '@/lib/state/resultSlot';

import { textResult, type FieldResult } from './editorHandBack';
import { searchResult, type SearchPickerItem } from './searchResult';
import { signatureResult } from './signatureResult';

type Routes = ReactNavigation.RootParamList;

/** The routes of editors and pickers: they are opened with a `fieldKey`, under which they return their result. */
export type PickerRoute = {
  [Route in keyof Routes]: Routes[Route] extends { fieldKey: string } ? Route : never;
}[keyof Routes];

/** How an answer is written: as text, since it becomes a parameter of a route. */
export interface AnswerForm<Value> {
  write: (value: Value) => string;
  /** Undefined for what is no answer. */
  read: (text: string) => Value | undefined;
}

/** An editor or a picker, and what it answers. `usePicker` opens it, `answer` ends it. */
export interface Picker<Route extends PickerRoute, Value> extends AnswerForm<Value> {
  route: Route;
  /** Where the answer waits too, for an opener that gets no parameters. */
  slot: ResultSlot<FieldResult>;
}

export const asText: AnswerForm<string> = { write: (text) => text, read: (text) => text };

export function asJson<Value>(isAnswer: (value: Partial<Value>) => boolean): AnswerForm<Value> {
  return {
    write: (value) => JSON.stringify(value),
    read(text) {
      try {
        const value = JSON.parse(text) as Value | null;
        return value && isAnswer(value) ? value : undefined;
      } catch {
        return undefined;
      }
    },
  };
}

export const textEditor: Picker<'TextEditor', string> = { route: 'TextEditor', slot: textResult, ...asText };

export const signaturePad: Picker<'SignatureScreen', string> = {
  route: 'SignatureScreen',
  slot: signatureResult,
  ...asText,
};

export const searchPicker: Picker<'SearchPicker', SearchPickerItem> = {
  route: 'SearchPicker',
  slot: searchResult,
  ...asJson(({ id }) => typeof id === 'string'),
};

/** The search picker for several results, opened with `multiSelect`. */
export const manySearchPicker: Picker<'SearchPicker', string[]> = {
  ...searchPicker,
  ...asJson<string[]>(Array.isArray),
};
