import { useIsFocused, useNavigation, useRoute } from '@react-navigation/native';
import { useEffect, useEffectEvent } from 'react';

import type { ResultSlot } from '@/lib/state/resultSlot';

import { editedParam, textResult, type FieldResult } from './editorHandBack';

/**
 * Takes what an editor hands back for a field, once for each save. `usePicker` opens the editor too, and knows what it
 * answers.
 */
export function useEditedField(
  fieldKey: string,
  apply: (value: string) => void,
  slot: ResultSlot<FieldResult> = textResult,
): void {
  const focused = useIsFocused();
  const navigation = useNavigation();
  const route = useRoute();
  const param = editedParam(fieldKey);
  const handedBack = valueOf(route.params, param);

  // A save may arrive both as a parameter and in the slot: the first look takes both.
  const take = useEffectEvent(() => {
    const current = navigation.getState()?.routes.find(({ key }) => key === route.key);
    const fromParam = valueOf(current?.params, param);
    const fromSlot = slot.consumeIf((result) => result.fieldKey === fieldKey)?.value;
    if (fromParam !== undefined) navigation.setParams({ [param]: undefined });
    const value = fromParam ?? fromSlot;
    if (value !== undefined) apply(value);
  });
  useEffect(() => {
    if (focused) take();
  }, [focused, handedBack]);
}

/** Takes what an editor without field keys left, each time the screen gains focus. */
export function usePendingResult<Result>(slot: ResultSlot<Result>, apply: (result: Result) => void): void {
  const focused = useIsFocused();
  const take = useEffectEvent(() => {
    const result = slot.consume();
    if (result !== null) apply(result);
  });
  useEffect(() => {
    if (focused) take();
  }, [focused]);
}

function valueOf(params: object | undefined, name: string): string | undefined {
  const value: unknown = params && (params as Record<string, unknown>)[name];
  return typeof value === 'string' ? value : undefined;
}
