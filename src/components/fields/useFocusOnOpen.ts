import { useEffect, useRef, useSyncExternalStore } from 'react';
import type { TextInput } from 'react-native';

import { isAlertShown, watchAlerts } from '@/services/alertQueue';

/** Time for the screen to slide in before the keyboard follows. */
const DELAY_MS = 100;
/** For so long a sheet that closes meanwhile may take the focus away again in a browser. */
const MOST_LOOKS = 10;

/** For the field that a screen is opened for: `ref={useFocusOnOpen()}`. A question that lies above is answered first. */
export function useFocusOnOpen() {
  const field = useRef<TextInput>(null);
  const hasFocused = useRef(false);
  const isCovered = useSyncExternalStore(watchAlerts, isAlertShown, isAlertShown);
  useEffect(() => {
    if (isCovered || hasFocused.current) return;
    let looks = 0;
    const timer = setInterval(() => {
      hasFocused.current = true;
      if (looks++ === 0 || isHeadingFocused()) field.current?.focus();
      if (looks === MOST_LOOKS) clearInterval(timer);
    }, DELAY_MS);
    return () => clearInterval(timer);
  }, [isCovered]);
  return field;
}

/** Nobody goes there by themselves. */
const isHeadingFocused = () => globalThis.document?.activeElement?.matches('body, h1, h2, h3');
