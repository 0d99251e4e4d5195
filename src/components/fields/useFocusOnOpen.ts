import { useEffect, useRef, useSyncExternalStore } from 'react';
import { TextInput } from 'react-native';

import { isAlertShown, watchAlerts } from '@/services/alertQueue';

/** Time for the screen to slide in before the keyboard follows. */
const DELAY_MS = 100;
/** How often the focus is checked. In a browser, a sheet that closes at the same time may take the focus away again. */
const MOST_LOOKS = 10;

/** For the field that a screen is opened for: `ref={useFocusOnOpen()}`. A question that lies above is answered first. */
export function useFocusOnOpen() {
  const field = useRef<TextInput>(null);
  const hasFocused = useRef(false);
  const isCovered = useSyncExternalStore(watchAlerts, isAlertShown, isAlertShown);
  useEffect(() => {
    if (isCovered || hasFocused.current) return;
    let looks = 0;
    const before = writtenIn();
    const timer = setInterval(() => {
      hasFocused.current = true;
      // A user who has already gone to another field must not suddenly type into this one.
      const isFree = looks++ === 0 ? [null, before].includes(writtenIn()) : isHeadingFocused();
      if (isFree) {
        field.current?.focus();
        writeOnAtEnd();
      }
      if (looks === MOST_LOOKS) clearInterval(timer);
    }, DELAY_MS);
    return () => clearInterval(timer);
  }, [isCovered]);
  return field;
}

/** The text field that has the keyboard. */
const writtenIn = (): unknown =>
  globalThis.document
    ? (document.activeElement?.closest('input, textarea') ?? null)
    : (TextInput.State.currentlyFocusedInput() ?? null);

/** Browsers put the cursor before the text of a text area. This puts it at the end. */
function writeOnAtEnd(): void {
  const area = globalThis.document?.activeElement as HTMLTextAreaElement | null | undefined;
  if (area?.matches('textarea')) area.setSelectionRange(area.value.length, area.value.length);
}

/**
 * Whether a heading or the page itself has the focus. Users don't go there themselves, so the field may take the focus back.
 */
const isHeadingFocused = () => globalThis.document?.activeElement?.matches('body, h1, h2, h3');
