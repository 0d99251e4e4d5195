import { useEffect, useRef, useSyncExternalStore } from 'react';
import type { TextInput } from 'react-native';

import { isAlertShown, watchAlerts } from '@/services/alertQueue';

/** Time for the screen to slide in before the keyboard follows. */
const DELAY_MS = 100;
/** In a browser a sheet that closes meanwhile takes the focus away once more. */
const SHEET_GONE_MS = 1000;

/** For the field that a screen is opened for: `ref={useFocusOnOpen()}`. A question that lies above is answered first. */
export function useFocusOnOpen() {
  const field = useRef<TextInput>(null);
  const hasFocused = useRef(false);
  const isCovered = useSyncExternalStore(watchAlerts, isAlertShown, isAlertShown);
  useEffect(() => {
    if (isCovered || hasFocused.current) return;
    const opened = setTimeout(() => {
      hasFocused.current = true;
      field.current?.focus();
    }, DELAY_MS);
    const sheetGone = setTimeout(() => isHeadingFocused() && field.current?.focus(), SHEET_GONE_MS);
    return () => [opened, sheetGone].forEach(clearTimeout);
  }, [isCovered]);
  return field;
}

/** Nobody goes there by themselves. */
const isHeadingFocused = () => globalThis.document?.activeElement?.matches('body, h1, h2, h3');
