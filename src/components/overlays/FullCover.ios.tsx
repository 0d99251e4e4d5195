import type { ReactNode } from 'react';
import { FullWindowOverlay } from 'react-native-screens';

/** A modal can't be shown here while another one is open. */
export function FullCover({ children }: { isSudden?: boolean; children: ReactNode }) {
  return <FullWindowOverlay unstable_accessibilityContainerViewIsModal>{children}</FullWindowOverlay>;
}
