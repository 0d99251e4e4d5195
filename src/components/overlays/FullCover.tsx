import type { ReactNode } from 'react';
import { Modal } from 'react-native';

interface FullCoverProps {
  /** Hides what is under it from the first frame on. */
  isSudden?: boolean;
  children: ReactNode;
}

/** Lies over everything that the app draws, open sheets among it, and doesn't go away by itself. */
export function FullCover({ isSudden, children }: FullCoverProps) {
  return (
    <Modal
      animationType={isSudden ? 'none' : 'fade'}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={() => {}}
    >
      {children}
    </Modal>
  );
}
