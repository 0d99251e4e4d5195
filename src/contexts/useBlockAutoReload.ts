import { useEffect } from 'react';

import { blockAutoReload } from '../services/autoReload';

/** For a screen with work that isn't saved yet: no update restarts the app while it is open. */
export function useBlockAutoReload(active = true): void {
  useEffect(() => (active ? blockAutoReload() : undefined), [active]);
}
