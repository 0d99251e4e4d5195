import type { ReactNode } from 'react';
import { FullWindowOverlay } from 'react-native-screens';

import { InFrontOutlet } from './inFront';

/** An iPhone can't show a modal while another one is open, so this isn't a modal. */
export function FullCover({ isLock, children }: { isLock?: boolean; children: ReactNode }) {
  return (
    <FullWindowOverlay unstable_accessibilityContainerViewIsModal>
      {children}
      {!isLock && <InFrontOutlet />}
    </FullWindowOverlay>
  );
}
