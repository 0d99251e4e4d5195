import { startTransition, useEffect, useState } from 'react';

/** False until the screen can be used: for what may come a moment later than the rest of it. */
export function useOnceShown(): boolean {
  const [isShown, setShown] = useState(false);
  useEffect(() => startTransition(() => setShown(true)), []);
  return isShown;
}
