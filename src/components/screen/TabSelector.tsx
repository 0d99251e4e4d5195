import { useEffect, useRef, useState } from 'react';
import { Animated, ScrollView, StyleSheet, View, type ViewStyle } from 'react-native';

import { whileSeen } from '@/lib/whileSeen';
import { spacing } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';
import { useRowAt } from './useRowAt';

/** Takes no width: on a small phone a dot beside the word would push the last tab's own dot off the screen. */
const DOT: ViewStyle = {
  position: 'absolute',
  top: -3,
  right: -6,
  width: 7,
  height: 7,
  borderRadius: 4,
  backgroundColor: '#f59e0b',
};

interface TabSelectorProps {
  tabs: readonly { key: string; label: string }[];
  activeTab: string;
  onTabPress: (key: string) => void;
  /** The keys of the tabs that want attention, which carry a dot. */
  alertTabs?: ReadonlySet<string>;
}

interface TabPlace {
  x: number;
  width: number;
}

/** A row of tabs. When they don't all fit, the user scrolls the row to see the others. */
export function TabSelector({ tabs, activeTab, onTabPress, alertTabs }: TabSelectorProps) {
  const [places, setPlaces] = useState<Record<string, TabPlace>>({});
  const borderBottomColor = useColor('divider');
  const row = useRowAt(places[activeTab]?.x);
  return (
    <ScrollView
      ref={row}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0, flexShrink: 0, borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor }}
      contentContainerStyle={{ flexGrow: 1 }}
    >
      <Row align="stretch" accessibilityRole="tablist" style={{ flexGrow: 1 }}>
        {tabs.map(({ key, label }) => (
          <Tab
            key={key}
            label={label}
            active={key === activeTab}
            alerted={alertTabs?.has(key) ?? false}
            onPress={() => onTabPress(key)}
            onPlaced={(place) => setPlaces((held) => ({ ...held, [key]: place }))}
          />
        ))}
        <Underline place={places[activeTab]} shown={tabs.every(({ key }) => places[key])} />
      </Row>
    </ScrollView>
  );
}

interface TabProps {
  label: string;
  active: boolean;
  alerted: boolean;
  onPress: () => void;
  onPlaced: (place: TabPlace) => void;
}

function Tab({ label, active, alerted, onPress, onPlaced }: TabProps) {
  return (
    <Touchable
      accessibilityRole="tab"
      accessibilityLabel={alerted ? `${label}, needs attention` : label}
      aria-selected={active}
      onPress={onPress}
      onLayout={whileSeen(({ x, width }) => onPlaced({ x, width }))}
      style={{ flexGrow: 1, minHeight: 48, paddingVertical: 12, paddingHorizontal: spacing.sm }}
    >
      <Row justify="center">
        <View>
          <Text
            size="label"
            align="center"
            color={active ? 'textPrimary' : 'textMuted'}
            weight={active ? 'semiBold' : 'regular'}
            maxFontSizeMultiplier={1.4}
          >
            {label}
          </Text>
          {alerted && <View style={DOT} />}
        </View>
      </Row>
    </Touchable>
  );
}

/** The line under the active tab. It slides when another tab becomes active, but appears without a slide the first time. */
function Underline({ place, shown }: { place?: TabPlace; shown: boolean }) {
  const [left] = useState(() => new Animated.Value(0));
  const [width] = useState(() => new Animated.Value(0));
  const placed = useRef(false);
  const backgroundColor = useColor('primary');

  useEffect(() => {
    if (!place) return;
    const target = { left: place.x + spacing.sm, width: place.width - 2 * spacing.sm };
    if (placed.current) {
      const spring = { tension: 200, friction: 25, useNativeDriver: false };
      Animated.parallel([
        Animated.spring(left, { toValue: target.left, ...spring }),
        Animated.spring(width, { toValue: target.width, ...spring }),
      ]).start();
    } else {
      left.setValue(target.left);
      width.setValue(target.width);
      placed.current = true;
    }
  }, [place, left, width]);

  if (!shown) return null;
  return (
    <Animated.View
      testID="underline"
      style={{ position: 'absolute', bottom: 0, height: 3, borderRadius: 1.5, backgroundColor, left, width }}
    />
  );
}
