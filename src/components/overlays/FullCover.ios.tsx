import type { ReactNode } from 'react';
import { FullWindowOverlay } from 'react-native-screens';

import { InFrontOutlet } from './inFront';

/** A modal can't be shown here while another one is open. */
export function FullCover({ isLock, children }: { isLock?: boolean; children: ReactNode }) {
  return (
    <FullWindowOverlay unstable_accessibilityContainerViewIsModal>
      {children}
      {!isLock && <InFrontOutlet />}
    </FullWindowOverlay>
  );
}
