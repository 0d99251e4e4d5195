import { createContext, useContext, useEffect, useState, type ReactNode } from 'react';
import { Animated, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { colors, spacing } from '../../theme/tokens';
import { Column } from '../Box';
import { Text } from '../Text';
import { useColor } from '../useColor';

const FADE_MS = 180;
const SHOWN_MS = 3500;

export type ToastVariant = 'info' | 'success';

interface Toast {
  title: string;
  body?: string;
  variant: ToastVariant;
}

interface AppToast {
  /** Confirms in passing what the user did. It goes by itself. */
  showToast(title: string, body?: string, variant?: ToastVariant): void;
}

const AppToastContext = createContext<AppToast | null>(null);

export function useAppToast(): AppToast {
  const toast = useContext(AppToastContext);
  if (!toast) throw new Error('useAppToast must be used within AppToastProvider');
  return toast;
}

export function AppToastProvider({ children }: { children: ReactNode }) {
  const [toast, setToast] = useState<Toast | null>(null);
  const [presenter] = useState(() => makePresenter(setToast));
  useEffect(() => presenter.stop, [presenter]);

  return (
    <AppToastContext.Provider value={presenter}>
      {children}
      <ToastBanner toast={toast} opacity={presenter.opacity} />
    </AppToastContext.Provider>
  );
}

function makePresenter(setToast: (toast: Toast | null) => void) {
  const opacity = new Animated.Value(0);
  let hideTimer: ReturnType<typeof setTimeout> | undefined;

  const fadeTo = (toValue: number) =>
    Animated.timing(opacity, { toValue, duration: FADE_MS, useNativeDriver: true });

  function hide() {
    // A fade cut short belongs to a toast that another has replaced.
    fadeTo(0).start(({ finished }) => finished && setToast(null));
  }

  return {
    opacity,
    showToast(title: string, body?: string, variant: ToastVariant = 'info') {
      clearTimeout(hideTimer);
      opacity.setValue(0);
      setToast({ title, body, variant });
      fadeTo(1).start();
      hideTimer = setTimeout(hide, SHOWN_MS);
    },
    stop: () => clearTimeout(hideTimer),
  };
}

function ToastBanner({ toast, opacity }: { toast: Toast | null; opacity: Animated.Value }) {
  const insets = useSafeAreaInsets();
  return (
    <View
      aria-live="polite"
      pointerEvents="none"
      style={{
        position: 'absolute',
        top: insets.top + spacing.sm,
        left: spacing.md,
        right: spacing.md,
        zIndex: 9999,
      }}
    >
      {toast && (
        <Animated.View style={{ opacity }}>
          <ToastCard {...toast} />
        </Animated.View>
      )}
    </View>
  );
}

function ToastCard({ title, body, variant }: Toast) {
  const info = useColor('textPrimary');
  return (
    <Column
      gap={2}
      background="surface"
      border
      radius="md"
      padX="md"
      padY="sm"
      style={{
        borderLeftWidth: 4,
        borderLeftColor: variant === 'success' ? colors.success : info,
        boxShadow: '0 2px 8px rgba(0, 0, 0, 0.15)',
      }}
    >
      <Text size="label" weight="semiBold">
        {title}
      </Text>
      {body ? (
        <Text size="caption" color="textMuted">
          {body}
        </Text>
      ) : null}
    </Column>
  );
}
