import { useEffect, useState } from 'react';

import { Spinner } from '@/components/basics/Spinner';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';

/** Most of what loads is there by then, and would only flicker. */
const SHOWN_AFTER_MS = 300;

/** Fills the place of what is being loaded. Lists whose rows have a known shape show a Skeleton instead. */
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

/** Whether somebody waits long enough to be told. */
function useIsSlow(): boolean {
  const [isSlow, setSlow] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SHOWN_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return isSlow;
}
