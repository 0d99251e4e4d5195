import { useId, type ReactNode } from 'react';
import { KeyboardAvoidingView, ScrollView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { useResponsive } from '../screen/useResponsive';
import { Layer } from './Layer';

interface DialogProps {
  title: string;
  /** Called when the user presses the system's back button and, unless the layer `waits`, when another screen opens. */
  onClose: () => void;
  /** See `waits` of `Layer`. */
  waits?: boolean;
  /** Shown beside the title, such as a button that closes the dialog. */
  right?: ReactNode;
  children: ReactNode;
}

/** A card over the dimmed screen. On a phone it stands where the thumb is. */
export function Dialog({ onClose, waits, ...card }: DialogProps) {
  return (
    <Layer waits={waits} transparent animationType="fade" onRequestClose={onClose}>
      <DialogCard {...card} />
    </Layer>
  );
}

function DialogCard({ title, right, children }: Omit<DialogProps, 'onClose' | 'waits'>) {
  const insets = useSafeAreaInsets();
  const { isTablet } = useResponsive();
  const titleId = useId();
  return (
    <KeyboardAvoidingView
      behavior="padding"
      style={{ flex: 1, backgroundColor: '#00000099', paddingTop: insets.top }}
    >
      <Column
        fill
        align="center"
        justify={isTablet ? 'center' : 'end'}
        pad="md"
        style={{ paddingBottom: insets.bottom + spacing.md }}
      >
        <Column
          role="dialog"
          aria-labelledby={titleId}
          background="card"
          border
          radius="lg"
          style={{ width: '100%', maxWidth: 440, maxHeight: '100%' }}
        >
          <ScrollView
            keyboardShouldPersistTaps="handled"
            style={{ flexGrow: 0 }}
            contentContainerStyle={{ padding: spacing.lg, gap: spacing.md }}
          >
            <Row gap="sm">
              <Text fill nativeID={titleId} heading={1} size="heading" weight="semiBold">
                {title}
              </Text>
              {right}
            </Row>
            {children}
          </ScrollView>
        </Column>
      </Column>
    </KeyboardAvoidingView>
  );
}
