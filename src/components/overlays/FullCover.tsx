import type { ReactNode } from 'react';
import { Modal } from 'react-native';

import { InFrontOutlet } from './inFront';

interface FullCoverProps {
  /** Hides what is under it from the first frame on, and a crew's alerts too: anybody may hold the phone. */
  isLock?: boolean;
  children: ReactNode;
}

/** Lies over everything that the app draws, open sheets among it, and doesn't go away by itself. */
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
