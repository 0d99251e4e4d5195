import type { ReactNode } from 'react';
import { Modal } from 'react-native';

/** Lies over everything that the app draws, open sheets among it, and doesn't go away by itself. */
export function FullCover({ children }: { children: ReactNode }) {
  return (
    <Modal animationType="fade" statusBarTranslucent navigationBarTranslucent onRequestClose={() => {}}>
      {children}
    </Modal>
  );
}
