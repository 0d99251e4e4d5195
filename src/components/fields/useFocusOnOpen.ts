import { useEffect, useRef, useSyncExternalStore } from 'react';
import type { TextInput } from 'react-native';

import { isAlertShown, watchAlerts } from '@/services/alertQueue';

/** Time for the screen to slide in before the keyboard follows. */
const DELAY_MS = 100;

/** For the field that a screen is opened for: `ref={useFocusOnOpen()}`. A question that lies above is answered first. */
export function useFocusOnOpen() {
  const field = useRef<TextInput>(null);
  const hasFocused = useRef(false);
  const isCovered = useSyncExternalStore(watchAlerts, isAlertShown, isAlertShown);
  useEffect(() => {
    if (isCovered || hasFocused.current) return;
    const timer = setTimeout(() => {
      hasFocused.current = true;
      field.current?.focus();
    }, DELAY_MS);
    return () => clearTimeout(timer);
  }, [isCovered]);
  return field;
}
