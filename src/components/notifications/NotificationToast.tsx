/*
 * Draws a toast and turns taps and swipes into calls of its props; which toast is shown, and
 * whether it is expanded, is decided by the caller. A single animated value holds the card's
 * vertical offset: it starts above the screen, springs to 0 on mounting, follows the finger during
 * a drag, and then either slides out or springs back. The slide-in belongs to mounting, so a new
 * toast needs a new key to get one.
 */
import { useEffect, useMemo, useState, type ReactNode } from 'react';
import { Animated, PanResponder, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import type { ToastContent } from '@/lib/notifications/toastContent';
import type { ThemeMode } from '@/theme/AppSettings';
import { resolveAccentColor, resolveToastTheme } from '@/theme/toastColors';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

/**
 * Offset at which a card starts before it slides in. A card that is swiped away goes twice as far,
 * to -240.
 */
const ABOVE = -120;
const SLIDE_OUT_MS = 200;
/**
 * Up to this distance a touch still belongs to the buttons inside the card.
 */
const DRAG_START = 8;
/**
 * Distance that a finished drag must exceed, up or down, to have an effect. At exactly 40 the card
 * just springs back.
 */
const SWIPE = 40;
/**
 * Downward, the card follows the finger only in part: 50 points of travel move it by 20. Whether
 * the swipe counts is still judged by the finger's 50.
 */
const DOWNWARD_PULL = 0.4;
/** A wider toast is hard to take in at a glance. */
const WIDEST = 560;
const ICON_SIZE = 40;

interface NotificationToastProps {
  toast: ToastContent;
  /** How many push notifications the toast stands for. If there are several, it shows the text of the latest. */
  aggregateCount: number;
  latestSender: string;
  latestBody: string;
  colorMode: ThemeMode;
  expanded: boolean;
  /** Shown under an expanded toast. */
  replySlot: ReactNode;
  onPress: () => void;
  /**
   * Called at once by the accessibility action, but after the slide-out when the card is swiped
   * away.
   */
  onDismiss: () => void;
  onExpand: () => void;
}

/**
 * The place for toasts. It stays on the screen even when it is empty, so that screen readers read out what comes into it.
 */
export function ToastPlace({ children }: { children: ReactNode }) {
  // The place is wider than the card on a large screen, so box-none lets touches beside the card
  // through to what lies beneath. The top inset keeps the card clear of the status bar.
  const insets = useSafeAreaInsets();
  return (
    <View
      aria-live="polite"
      collapsable={false}
      pointerEvents="box-none"
      style={[styles.place, { top: insets.top + spacing.xs }]}
    >
      {children}
    </View>
  );
}

/** A banner at the top. A tap opens what it is about, a swipe up removes it, and a swipe down expands it. */
export function NotificationToast(props: NotificationToastProps) {
  const { toast, aggregateCount, latestSender, latestBody, colorMode, expanded, replySlot } = props;
  const { onPress, onDismiss, onExpand } = props;
  const { y, panHandlers } = useSwipes(onDismiss, onExpand);
  const look = resolveToastTheme(colorMode);
  // With a count of 2, the title is “2 new messages”, the body “Latest: Grace Lin — Two” and the
  // badge “2”. With a count of 1, all three come from the toast itself.
  const isSeveral = aggregateCount > 1;
  const title = isSeveral ? `${aggregateCount} new messages` : toast.title;
  // An empty sender or body is dropped before joining, so that no dash is left standing alone.
  const latest = [latestSender, latestBody].filter(Boolean).join(' — ');
  const body = isSeveral ? `Latest: ${latest}` : toast.body;
  const badge = isSeveral ? String(aggregateCount) : toast.badge;

  return (
    <Animated.View
      {...panHandlers}
      style={[
        styles.card,
        {
          backgroundColor: look.bg,
          borderColor: look.border,
          borderLeftColor: resolveAccentColor(toast.tier, colorMode),
          transform: [{ translateY: y }],
        },
      ]}
    >
      <Row align="start">
        <Touchable
          accessibilityLabel={[title, body].filter(Boolean).join(', ')}
          accessibilityActions={[{ name: 'dismiss', label: 'Dismiss' }]}
          onAccessibilityAction={onDismiss}
          onPress={onPress}
          style={[styles.message, expanded && { paddingRight: 12 }]}
        >
          <Row gap={12} align={expanded ? 'start' : 'center'}>
            <ToastIcon toast={toast} colorMode={colorMode} />
            <Column gap={1} fill>
              <Row gap="sm">
                <Text
                  size="label"
                  weight="semiBold"
                  numberOfLines={1}
                  style={[styles.title, { color: look.text }]}
                >
                  {title}
                </Text>
                {badge && <ToastBadge label={badge} colorMode={colorMode} />}
              </Row>
              <Text size="note" numberOfLines={expanded ? undefined : 1} style={{ color: look.subtext }}>
                {body}
              </Text>
            </Column>
          </Row>
        </Touchable>
        {!expanded && (
          <Touchable accessibilityLabel="Show more" onPress={onExpand} style={styles.more}>
            <Icon name="chevron-down" size={18} color={look.subtext} />
          </Touchable>
        )}
      </Row>
      {expanded && replySlot}
    </Animated.View>
  );
}

/**
 * Gives the card its offset and the handlers that move it.
 */
function useSwipes(onDismiss: () => void, onExpand: () => void) {
  // Created once in the state initialiser, as a new value at each render would throw the card back
  // above the screen.
  const [y] = useState(() => new Animated.Value(ABOVE));

  useEffect(() => settle(y), [y]);
  // Kept between renders, so that a new count or text doesn't replace the responder in the middle
  // of a drag. This works as long as the caller passes the same callbacks each time.
  const { panHandlers } = useMemo(
    () =>
      PanResponder.create({
        // The capture phase asks the card before the buttons in it. Once the finger has moved more
        // than 8 points up or down, the card takes the gesture, and the button beneath no longer
        // counts it as a press.
        onMoveShouldSetPanResponderCapture: (_event, { dy }) => Math.abs(dy) > DRAG_START,
        onPanResponderMove: (_event, { dy }) => y.setValue(dy < 0 ? dy : dy * DOWNWARD_PULL),
        onPanResponderRelease(_event, { dy }) {
          if (dy < -SWIPE) {
            const slideOut = { toValue: ABOVE * 2, duration: SLIDE_OUT_MS, useNativeDriver: true };
            // onDismiss waits for the end of the animation; called earlier, it would let the card
            // be removed before it has slid out.
            Animated.timing(y, slideOut).start(onDismiss);
          } else {
            // The card returns to its place whether or not it expands, since the drag has moved
            // it.
            settle(y);
            if (dy > SWIPE) onExpand();
          }
        },
        // When something else takes over the gesture, no release follows, and the card would stay
        // where the finger left it.
        onPanResponderTerminate: () => settle(y),
      }),
    [y, onDismiss, onExpand],
  );
  return { y, panHandlers };
}

/**
 * Springs to the resting place from wherever the value stands, so it serves the first slide-in as
 * well as the end of a drag.
 */
function settle(y: Animated.Value): void {
  Animated.spring(y, { toValue: 0, tension: 60, friction: 10, useNativeDriver: true }).start();
}

/**
 * Initials stand in a full circle with the avatar colour. Any other icon value is drawn as text on
 * a rounded square in the accent colour of the toast's tier.
 */
function ToastIcon({ toast, colorMode }: { toast: ToastContent; colorMode: ThemeMode }) {
  const look = resolveToastTheme(colorMode);
  if (toast.iconType === 'initials') {
    return (
      <View
        aria-hidden
        style={[styles.icon, { borderRadius: ICON_SIZE / 2, backgroundColor: look.avatarBg }]}
      >
        <Text size="label" weight="semiBold" allowFontScaling={false} style={{ color: look.text }}>
          {toast.iconValue}
        </Text>
      </View>
    );
  }
  // The accent gets a layer of its own at a fifth of its strength. Opacity on the outer view would
  // make the icon fade as well, and without the hidden overflow the layer would stick out at the
  // rounded corners.
  const backgroundColor = resolveAccentColor(toast.tier, colorMode);
  return (
    <View aria-hidden style={[styles.icon, { borderRadius: 10, overflow: 'hidden' }]}>
      <View style={[StyleSheet.absoluteFill, { backgroundColor, opacity: 0.2 }]} />
      <Text size="title" allowFontScaling={false}>
        {toast.iconValue}
      </Text>
    </View>
  );
}

/**
 * A long label is cut off at the badge's greatest width, which leaves room for the title beside
 * it.
 */
function ToastBadge({ label, colorMode }: { label: string; colorMode: ThemeMode }) {
  const look = resolveToastTheme(colorMode);
  return (
    <View style={[styles.badge, { backgroundColor: look.badgeBg }]}>
      <Text size="tiny" weight="semiBold" numberOfLines={1} style={{ color: look.text }}>
        {label}
      </Text>
    </View>
  );
}

/**
 * The card fills the place up to its greatest width and is centred beyond that. Its wider left
 * border is the stripe that takes the accent colour.
 */
const styles = StyleSheet.create({
  place: { position: 'absolute', left: spacing.md, right: spacing.md, alignItems: 'center', zIndex: 9999 },
  card: {
    width: '100%',
    maxWidth: WIDEST,
    borderWidth: 1,
    borderLeftWidth: 4,
    borderRadius: 14,
    boxShadow: '0 6px 20px rgba(0, 0, 0, 0.28)',
  },
  message: { flex: 1, paddingLeft: 12, paddingVertical: 12 },
  more: { alignItems: 'center', alignSelf: 'center' },
  title: { flexShrink: 1, flexGrow: 1 },
  icon: { width: ICON_SIZE, height: ICON_SIZE, alignItems: 'center', justifyContent: 'center' },
  badge: { maxWidth: 120, borderRadius: 99, paddingHorizontal: 8, paddingVertical: 2 },
});
