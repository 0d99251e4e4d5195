import { useLayoutEffect, useState } from 'react';

import { Spinner } from '@/components/basics/Spinner';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';

/** The spinner shows only after this time. Most content has loaded by then, and the spinner would only flicker. */
const SHOWN_AFTER_MS = 300;

/** Fills the place of what is being loaded. */
export function LoadingState({ label = 'Loading' }: { label?: string }) {
  const isShown = useIsSlow();
  return (
    <Column
      accessible
      accessibilityLabel={label}
      accessibilityRole="progressbar"
      center
      gap="md"
      pad="xl"
      style={{ flexGrow: 1, opacity: isShown ? 1 : 0 }}
    >
      <Spinner size="large" />
      <Text color="textSecondary" align="center">
        {label}
      </Text>
    </Column>
  );
}

/** A loading state that takes another one's place within this time shows its spinner at once. */
const GAP_MS = 100;
let lastSeen = -Infinity;

/** Whether the content takes so long to load that the user should be told. */
function useIsSlow(): boolean {
  const [isSlow, setSlow] = useState(false);
  useLayoutEffect(() => {
    if (isSlow) {
      return () => {
        lastSeen = Date.now();
      };
    }
    const goesOn = Date.now() - lastSeen < GAP_MS;
    const timer = setTimeout(() => setSlow(true), goesOn ? 0 : SHOWN_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isSlow]);
  return isSlow;
}
