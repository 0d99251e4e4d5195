import { startTransition, useEffect, useState } from 'react';

/** False until the screen has been drawn once: for parts that may load a moment later than the rest. */
export function useOnceShown(): boolean {
  const [isShown, setShown] = useState(false);
  useEffect(() => startTransition(() => setShown(true)), []);
  return isShown;
}
