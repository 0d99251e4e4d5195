/*
 * Puts a sheet in fixed dark colors with an accent of its own, and pads its content clear of the
 * system bars. The children mount only while the sheet is visible, so state kept inside them is
 * gone after closing.
 */
import type { ReactNode } from 'react';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { OriginalColors } from '@/theme/AppSettings';
import { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { SheetModal } from '../overlays/SheetModal';

/**
 * Used for the sheet and for the column inside it, so no seam shows between them.
 */
const GROUND = '#121212';

interface DarkSheetProps {
  visible: boolean;
  onRequestClose: () => void;
  children: ReactNode;
}

/** Looks the same in both modes. Its content begins anew each time it opens. */
export function DarkSheet({ visible, onRequestClose, children }: DarkSheetProps) {
  return (
    <OriginalColors mode="dark" changes={{ accent: '#D13A3A' }}>
      <SheetModal visible={visible} onRequestClose={onRequestClose} backgroundColor={GROUND}>
        {visible && <Ground>{children}</Ground>}
      </SheetModal>
    </OriginalColors>
  );
}

/**
 * The top gets extra space beyond the inset, the bottom the inset alone.
 */
function Ground({ children }: { children: ReactNode }) {
  const { top, bottom } = useSafeAreaInsets();
  return (
    <Column fill background={GROUND} style={{ paddingTop: top + spacing.sm, paddingBottom: bottom }}>
      {children}
    </Column>
  );
}
