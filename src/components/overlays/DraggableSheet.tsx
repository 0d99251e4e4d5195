import BottomSheet, {
  BottomSheetFooter,
  BottomSheetScrollView,
  useBottomSheetInternal,
  type BottomSheetBackgroundProps,
  type BottomSheetFooterProps,
} from '@gorhom/bottom-sheet';
import {
  createContext,
  useContext,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
  type ReactNode,
} from 'react';
import { KeyboardAvoidingView, type ViewStyle } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { radii, spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { useKeptScroll } from './keptScroll';
import { Layer, WithinEdges } from './Layer';
import { SheetBackdrop } from './SheetBackdrop';
import { SheetHandle } from './SheetHandle';
import { useSheetColumnInset } from './sheetColumn';
import { CloseAtEnd } from './sheetExits';

type Stop = `${number}%`;

interface DraggableSheetProps<Source> {
  /** What the sheet is about. The sheet opens for each new source, and closes when there is none. */
  source: Source | null | undefined;
  keyOf: (source: Source) => string;
  /** The heights at which the sheet rests, as parts of the screen's height. It opens at the first. */
  stops: readonly Stop[];
  /** Called when the sheet has gone, also after a drag or a tap beside it. The caller then clears the source. */
  onClose: () => void;
  /** Off for content with a `BottomSheetFlatList` of its own. */
  scroll?: boolean;
  /** Stays at the lower edge, however far the content is scrolled. */
  footer?: (source: Source) => ReactNode;
  children: (source: Source) => ReactNode;
}

/** A sheet over the whole screen that can be pulled up and down. */
export function DraggableSheet<Source>({
  source,
  keyOf,
  onClose,
  footer,
  children,
  ...sheet
}: DraggableSheetProps<Source>) {
  const key = source === null || source === undefined ? null : keyOf(source);
  const [lastKey, setLastKey] = useState<string | null>(null);
  const [isOpen, setOpen] = useState(false);
  // The last source is kept, so that the sheet still shows its content while it closes.
  const [shown, setShown] = useState(source);
  if (key !== lastKey) {
    setLastKey(key);
    if (key !== null) setOpen(true);
  }
  if (key !== null && source !== shown) setShown(source);

  if (!isOpen || shown === null || shown === undefined) return null;
  function finish() {
    setOpen(false);
    onClose();
  }
  return (
    <OpenSheet {...sheet} wantedKey={key} onClose={finish} footer={footer?.(shown)}>
      {children(shown)}
    </OpenSheet>
  );
}

interface OpenSheetProps {
  wantedKey: string | null;
  stops: readonly Stop[];
  onClose: () => void;
  scroll?: boolean;
  footer?: ReactNode;
  children: ReactNode;
}

function OpenSheet({ wantedKey, stops, onClose, scroll = true, footer, children }: OpenSheetProps) {
  const sheet = useRef<BottomSheet>(null);
  const isFirst = useRef(true);
  const isRising = useRef(false);
  // The sheet can't be told to close before it has begun to rise.
  const close = () => (isRising.current ? sheet.current?.close() : onClose());
  const leave = useEffectEvent(close);
  const [snapPoints] = useState(() => [...stops]);
  const margin = useSheetColumnInset();

  useEffect(() => {
    if (wantedKey === null) leave();
    else if (!isFirst.current) sheet.current?.snapToIndex(0);
    isFirst.current = false;
  }, [wantedKey]);

  // The sheet doesn't report that it has gone if it was told to close before its first step up, or was resized on its way
  // down. So `onClose` is called after a time in any case.
  const finish = useEffectEvent(onClose);
  useEffect(() => {
    if (wantedKey !== null) return;
    const end = setTimeout(() => finish(), GONE_AFTER_MS);
    return () => clearTimeout(end);
  }, [wantedKey]);

  return (
    <Layer transparent animationType="none" onRequestClose={close}>
      {/* On Android a layer is a window of its own, so gestures need a root view in it. */}
      <GestureHandlerRootView style={FILL}>
        {/* Takes the focus first: a browser would scroll to content that is still below the screen. */}
        <KeyboardAvoidingView behavior="padding" tabIndex={-1} style={[FILL, { outlineWidth: 0 }]}>
          <FooterContent value={footer}>
            <BottomSheet
              ref={sheet}
              snapPoints={snapPoints}
              enableDynamicSizing={false}
              enablePanDownToClose
              // By default, the sheet tells screen readers that it can be adjusted, which their users can't do.
              accessible={false}
              accessibilityRole={null}
              accessibilityLabel={null}
              backgroundComponent={SheetGround}
              handleComponent={SheetHandle}
              backdropComponent={SheetBackdrop}
              footerComponent={footer ? PinnedFooter : undefined}
              onAnimate={() => {
                isRising.current = true;
              }}
              onClose={onClose}
              style={{ marginHorizontal: margin }}
            >
              <VisiblePart>
                {scroll ? (
                  <ScrollingContent>{children}</ScrollingContent>
                ) : (
                  <WithinEdges>{children}</WithinEdges>
                )}
              </VisiblePart>
            </BottomSheet>
          </FooterContent>
          {/* The label isn't just "Close", because the content often has a button of that name. */}
          <CloseAtEnd label="Close sheet" onClose={close} />
        </KeyboardAvoidingView>
      </GestureHandlerRootView>
    </Layer>
  );
}

const SheetGround = ({ style, pointerEvents }: BottomSheetBackgroundProps) => (
  <Column background="surface" pointerEvents={pointerEvents} style={[{ borderRadius: radii.lg }, style]} />
);

/**
 * The footer's content. The sheet takes a component as its footer, and a new component for each change of the content would
 * lose the footer's state.
 */
const FooterContent = createContext<ReactNode>(null);

function PinnedFooter({ animatedFooterPosition }: BottomSheetFooterProps) {
  const insets = useSafeAreaInsets();
  return (
    <BottomSheetFooter animatedFooterPosition={animatedFooterPosition}>
      <Column background="surface" pad="md" style={{ paddingBottom: insets.bottom + spacing.md }}>
        {useContext(FooterContent)}
      </Column>
    </BottomSheetFooter>
  );
}

/**
 * Limits the content to the visible part of the sheet. At a lower stop, the sheet reaches below the screen's edge, and its
 * end lies under the footer. Content that ends where the user sees it can be scrolled to its last line, and the keyboard's
 * focus stays in sight. While the sheet moves, the content fills it.
 */
function VisiblePart({ children }: { children: ReactNode }) {
  const { animatedPosition, animatedDetentsState, animatedLayoutState } = useBottomSheetInternal();
  const style = useAnimatedStyle(() => {
    const position = animatedPosition.get();
    const { detents, highestDetentPosition = position } = animatedDetentsState.get();
    const hidden = detents?.includes(position) ? position - highestDetentPosition : 0;
    return { marginBottom: hidden + Math.max(0, animatedLayoutState.get().footerHeight) };
  });
  return (
    <Animated.View {...useKeptScroll()} style={[FILL, style]}>
      {children}
    </Animated.View>
  );
}

function ScrollingContent({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets();
  return (
    <BottomSheetScrollView
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={{
        padding: spacing.md,
        paddingBottom: insets.bottom + spacing.lg,
        gap: spacing.md,
      }}
    >
      <WithinEdges>{children}</WithinEdges>
    </BottomSheetScrollView>
  );
}

/** Longer than the sheet takes to sink. */
const GONE_AFTER_MS = 1_000;

const FILL: ViewStyle = { flex: 1 };
