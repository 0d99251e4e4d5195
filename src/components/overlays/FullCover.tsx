import type { ReactNode } from 'react';
import { Modal } from 'react-native';

import { InFrontOutlet } from './inFront';

interface FullCoverProps {
  /**
   * Makes the cover a lock. It hides what is under it from the first frame on, and a crew's alerts too, since anybody may
   * hold the phone.
   */
  isLock?: boolean;
  children: ReactNode;
}

/** Covers the screens and the sheets that are open over them. The system's back button doesn't close it. */
export function FullCover({ isLock, children }: FullCoverProps) {
  return (
    <Modal
      animationType={isLock ? 'none' : 'fade'}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={() => {}}
    >
      {children}
      {!isLock && <InFrontOutlet />}
    </Modal>
  );
}
