import type { BottomTabBarProps } from '@react-navigation/bottom-tabs';

import { StackActions } from '@react-navigation/native';
import { BlurView } from 'expo-blur';
import { LinearGradient } from 'expo-linear-gradient';
import { useEffect, useState } from 'react';
import { Animated, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Column } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable, type TouchableProps } from '@/components/basics/Touchable';
import { useHeaderState, useHeaderStore } from '@/contexts/shell/HeaderProvider';
import { whileSeen } from '@/lib/whileSeen';
import { useAppSettings } from '@/theme/AppSettings';
import { tint } from '@/theme/tint';
import { colors, spacing } from '@/theme/tokens';

import { tabs, type TabName } from './tabs';
import { useTabBadges } from './useTabBadges';

/** Keeps the tab bar narrow enough for one thumb to reach all tabs on a tablet. */
const MAX_WIDTH = 520;
const PADDING = spacing.sm;
const FADE_HEIGHT = spacing.lg;

type TabBarProps = Pick<BottomTabBarProps, 'state' | 'navigation'>;

export function FloatingTabBar({ state, navigation }: TabBarProps) {
  const insets = useSafeAreaInsets();
  const header = useHeaderStore();
  const isHidden = useHeaderState(({ tabBarHidden }) => tabBarHidden);
  const badges = useTabBadges();
  const [width, setWidth] = useState(0);
  if (isHidden) return null;

  const gap = Math.max(insets.bottom, spacing.md);
  return (
    <View
      pointerEvents="box-none"
      style={{
        position: 'absolute',
        left: 0,
        right: 0,
        bottom: 0,
        alignItems: 'center',
        paddingTop: FADE_HEIGHT,
        paddingLeft: insets.left + spacing.md,
        paddingRight: insets.right + spacing.md,
        paddingBottom: gap,
      }}
    >
      <Fade />
      <Glass
        onLayout={whileSeen((layout) => {
          setWidth(layout.width);
          header.change({ tabBarHeight: layout.height + gap });
        })}
      >
        <Highlight index={state.index} width={(width - 2 * PADDING) / state.routes.length} />
        {state.routes.map((route, index) => (
          <TabButton
            key={route.key}
            name={route.name as TabName}
            badge={badges[route.name as TabName] ?? 0}
            isFocused={index === state.index}
            onPress={() => openTab({ state, navigation }, index)}
            onLongPress={() => navigation.emit({ type: 'tabLongPress', target: route.key })}
          />
        ))}
      </Glass>
    </View>
  );
}

/** A tapped tab opens at its first screen, even if the user left it on another one. */
function openTab({ state, navigation }: TabBarProps, index: number): void {
  const { key, name, state: nested } = state.routes[index]!;
  const press = navigation.emit({ type: 'tabPress', target: key, canPreventDefault: true });
  if (press.defaultPrevented) return;
  if (index !== state.index) navigation.navigate(name);
  if (nested?.key && nested.routes.length > 1) {
    navigation.dispatch({ ...StackActions.popToTop(), target: nested.key });
  }
}

/** Content that scrolls under the tab bar fades out above it, and can't be mistaken for the bar's own labels. */
function Fade() {
  const { background } = useAppSettings().theme;
  return (
    <LinearGradient
      colors={[tint(background, '00'), tint(background, 'D9'), tint(background, 'FA')]}
      locations={[0, 0.4, 1]}
      pointerEvents="none"
      style={StyleSheet.absoluteFill}
    />
  );
}

function Glass({ onLayout, children }: React.ComponentProps<typeof View>) {
  const { theme, themeMode } = useAppSettings();
  return (
    <View
      onLayout={onLayout}
      style={[styles.bar, { backgroundColor: tint(theme.surface, 'B3'), borderColor: theme.cardBorder }]}
    >
      <BlurView intensity={60} tint={themeMode} style={StyleSheet.absoluteFill} />
      {children}
    </View>
  );
}

function Highlight({ index, width }: { index: number; width: number }) {
  const [position] = useState(() => new Animated.Value(index));
  useEffect(() => {
    Animated.spring(position, { toValue: index, tension: 120, friction: 15, useNativeDriver: true }).start();
  }, [position, index]);
  if (width <= 0) return null;
  return (
    <Animated.View
      style={[styles.highlight, { width, transform: [{ translateX: Animated.multiply(position, width) }] }]}
    />
  );
}

/** The narrowest window in which the longest label fits its tab at normal text size. */
const LEAST_WIDTH = 280;
const MAX_GROWTH = 1.4;

interface TabButtonProps extends Pick<TouchableProps, 'onPress' | 'onLongPress'> {
  name: TabName;
  badge: number;
  isFocused: boolean;
}

function TabButton({ name, badge, isFocused, ...presses }: TabButtonProps) {
  const { label, icon } = tabs[name];
  const color = isFocused ? colors.hvRed : 'textQuiet';
  const growth = Math.min(MAX_GROWTH, useWindowDimensions().width / LEAST_WIDTH);
  return (
    <Touchable
      accessibilityLabel={badge > 0 ? `${label}, ${badge} new` : label}
      aria-selected={isFocused}
      style={styles.tab}
      {...presses}
    >
      <View>
        <Icon name={isFocused ? icon : `${icon}-outline`} size={24} color={color} />
        {badge > 0 && <TabBadge count={badge} />}
      </View>
      <Text size="tiny" weight="semiBold" color={color} numberOfLines={1} maxFontSizeMultiplier={growth}>
        {label}
      </Text>
    </Touchable>
  );
}

function TabBadge({ count }: { count: number }) {
  return (
    <Column center background={colors.hvRed} style={styles.badge}>
      <Text size="tiny" weight="bold" color="#FFFFFF" maxFontSizeMultiplier={1.2}>
        {count}
      </Text>
    </Column>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    width: '100%',
    maxWidth: MAX_WIDTH,
    padding: PADDING,
    borderWidth: 1,
    borderRadius: 32,
    overflow: 'hidden',
  },
  tab: { flex: 1, minHeight: 48, alignItems: 'center', gap: 2 },
  highlight: {
    position: 'absolute',
    top: PADDING,
    bottom: PADDING,
    left: PADDING,
    borderRadius: 24,
    backgroundColor: tint(colors.hvRed, '26'),
  },
  badge: {
    position: 'absolute',
    left: 14,
    top: -4,
    minWidth: 18,
    height: 18,
    borderRadius: 9,
    paddingHorizontal: 4,
  },
});
