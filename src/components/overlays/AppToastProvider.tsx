/*
 * Holds at most one toast in a store and shows it in a banner that fades in, stays for a while and
 * fades out. The hook hands callers the presenter, whose `showToast` writes to the store that the
 * banners read. Layers above the screens add their ids to the same store, and a banner draws only
 * if its own id is the last one, so a toast appears once, on top. The banners share one opacity
 * and one hide timer, which belong to the presenter.
 */
import { createContext, useContext, useEffect, useId, useState, type ReactNode } from 'react';
import { Animated, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createStore, useStore } from '@/lib/state/store';
import { colors, spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';
import { useColor } from '../basics/useColor';

const FADE_MS = 180;
/**
 * Counted from the call of `showToast`, so it includes the fade in. The toast starts to fade at
 * 3500 ms and is gone at about 3680 ms.
 */
const SHOWN_MS = 3500;

export type ToastVariant = 'info' | 'success';

interface Toast {
  title: string;
  body?: string;
  variant: ToastVariant;
}

interface AppToast {
  /** Confirms what the user did. The toast disappears by itself. */
  showToast(title: string, body?: string, variant?: ToastVariant): void;
}

const AppToastContext = createContext<ToastPresenter | null>(null);

/**
 * The context holds the whole presenter. The return type narrows it, so that callers see only
 * `showToast`.
 */
export function useAppToast(): AppToast {
  const toast = useContext(AppToastContext);
  if (!toast) throw new Error('useAppToast must be used within AppToastProvider');
  return toast;
}

export function AppToastProvider({ children }: { children: ReactNode }) {
  // The presenter is made once and stays the same object, so a new toast doesn't change the
  // context value and callers of the hook aren't rendered again for it.
  const [presenter] = useState(makePresenter);
  // `stop` is returned as the cleanup, not called here. It clears a pending timer when the
  // provider unmounts.
  useEffect(() => presenter.stop, [presenter]);

  return (
    <AppToastContext value={presenter}>
      {children}
      <ToastBanner presenter={presenter} />
    </AppToastContext>
  );
}

/** Shows the toasts on a layer above the screens, as long as no other lies above it. */
export function ToastOutlet() {
  // Without a provider this renders nothing, whereas `useAppToast` throws.
  const presenter = useContext(AppToastContext);
  return presenter && <LayerToasts presenter={presenter} />;
}

function LayerToasts({ presenter }: { presenter: ToastPresenter }) {
  const layer = useId();
  // `addLayer` returns the function that removes the id again, which serves as the effect's
  // cleanup.
  useEffect(() => presenter.addLayer(layer), [presenter, layer]);
  return <ToastBanner presenter={presenter} layer={layer} />;
}

interface Showing {
  toast: Toast | null;
  /** The ids of the layers above the screens, the highest one last. */
  layers: string[];
}

type ToastPresenter = ReturnType<typeof makePresenter>;

function makePresenter() {
  const { current, change, subscribe } = createStore<Showing>({ toast: null, layers: [] });
  const opacity = new Animated.Value(0);
  let hideTimer: ReturnType<typeof setTimeout> | undefined;

  const fadeTo = (toValue: number) =>
    Animated.timing(opacity, { toValue, duration: FADE_MS, useNativeDriver: true });

  function hide() {
    // A fade that was cut short belongs to a toast that another one has replaced. The new toast must stay.
    fadeTo(0).start(({ finished }) => finished && change({ toast: null }));
  }

  return {
    current,
    subscribe,
    opacity,
    showToast(title: string, body?: string, variant: ToastVariant = 'info') {
      // The old timer must go first. With toasts at 0 and 1000 ms, it would hide the second one at
      // 3500 ms instead of 4500 ms.
      clearTimeout(hideTimer);
      // Setting the value also stops an animation that runs on it, so a fade out under way ends
      // unfinished, and the new toast starts out transparent.
      opacity.setValue(0);
      change({ toast: { title, body, variant } });
      fadeTo(1).start();
      hideTimer = setTimeout(hide, SHOWN_MS);
    },
    addLayer(layer: string) {
      change({ layers: [...current().layers, layer] });
      // Reads the list at the time of removal, so layers may go in any order without bringing back
      // ids that have left.
      return () => change({ layers: current().layers.filter((other) => other !== layer) });
    },
    stop: () => clearTimeout(hideTimer),
  };
}

function ToastBanner({ presenter, layer }: { presenter: ToastPresenter; layer?: string }) {
  const insets = useSafeAreaInsets();
  const { toast, layers } = useStore(presenter);
  // With no layers, `at(-1)` is undefined and matches the provider's own banner, which has no
  // `layer`. With layers a and b, only the banner of b draws.
  if (layers.at(-1) !== layer) return null;
  // The container stays while there is no toast, so that the live region already exists when text
  // arrives in it.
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
        <Animated.View style={{ opacity: presenter.opacity }}>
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
