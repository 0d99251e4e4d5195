import { memo, useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type ReactNode } from 'react';
import { ScrollView, type NativeScrollEvent, type NativeSyntheticEvent, type ViewStyle } from 'react-native';

import { radii } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

const WHEEL_HEIGHT = 192;
const ENTRY_HEIGHT = 48;
/** A wheel that hasn't moved for this long stands still. */
const REST_MS = 150;
/** The distance from the wheel's top to the band in its middle, where the chosen entry stands. */
const BAND_TOP = (WHEEL_HEIGHT - ENTRY_HEIGHT) / 2;

/**
 * Browsers would otherwise stop entries at the wheel's top, and turn a wheel by themselves when it gets more entries. Phones
 * don't know these properties, and don't need them.
 */
const forBrowsers = { scrollPaddingTop: BAND_TOP, overflowAnchor: 'none' } as ViewStyle;

/** Wheels side by side, over the band in which the chosen entries stand. */
export function WheelRow({ children }: { children: ReactNode }) {
  return (
    <Row justify="center" gap="md" style={{ alignSelf: 'stretch', flexGrow: 1 }}>
      <Column
        background="background"
        style={{
          position: 'absolute',
          top: BAND_TOP,
          left: 0,
          right: 0,
          height: ENTRY_HEIGHT,
          borderRadius: radii.md,
        }}
      />
      {children}
    </Row>
  );
}

interface WheelProps {
  /** Names the wheel's entries to screen readers: "Hour" gives "Hour 14". */
  label: string;
  entries: string[];
  /** The index of the entry in the band. */
  chosen: number;
  onChoose: (index: number) => void;
  width?: number;
}

/** A column of values that the user turns or taps. */
export function Wheel({ label, entries, chosen, onChoose, width = 88 }: WheelProps) {
  const wheel = useRef<ScrollView>(null);
  /**
   * The entry that was tapped or chosen in another way, while the wheel turns to it. Meanwhile no other entry is chosen:
   * neither those that pass by, nor one at which a busy device pauses.
   */
  const aimedAt = useRef<number | null>(null);
  /** Whether a finger turned the wheel. Then the system makes an entry stop in the band. After a mouse, it may not. */
  const byFinger = useRef(false);
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** The chosen entry as the wheel last knew it. */
  const lastChoice = useRef(chosen);

  const followChoice = useEffectEvent(() => {
    if (chosen === lastChoice.current) return;
    // The entry was chosen in another way, such as by typing. A phone turns the wheel before it draws new entries, so the
    // wheel may stop short of the chosen one.
    lastChoice.current = chosen;
    aimedAt.current = chosen;
    turnTo(chosen, false);
    awaitRest(null);
  });
  // A later effect could miss the wheel's next report, and take the entry before for one that was chosen in another way.
  useLayoutEffect(() => followChoice(), [chosen]);

  function tell(index: number) {
    lastChoice.current = index;
    onChoose(index);
  }
  function turnTo(index: number, animated: boolean) {
    wheel.current?.scrollTo({ y: index * ENTRY_HEIGHT, animated });
  }
  function choose(index: number) {
    if (index === chosen) return;
    aimedAt.current = index;
    tell(index);
    turnTo(index, true);
  }
  function follow({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    const position = Math.round(nativeEvent.contentOffset.y / ENTRY_HEIGHT);
    const passing = Math.min(Math.max(position, 0), entries.length - 1);
    if (aimedAt.current === null) tell(passing);
    awaitRest(passing);
  }
  /** `passing` is the entry in the band. Null if the wheel hasn't moved yet. */
  function awaitRest(passing: number | null) {
    clearTimeout(rest.current);
    rest.current = setTimeout(() => {
      const aim = aimedAt.current;
      aimedAt.current = null;
      if (aim !== null) {
        if (aim !== passing) turnTo(aim, false);
      } else if (passing !== null) {
        tell(passing);
        if (!byFinger.current) turnTo(passing, true);
      }
    }, REST_MS);
  }

  const latest = useRef(choose);
  useEffect(() => {
    latest.current = choose;
  });
  const [press] = useState(() => (index: number) => latest.current(index));

  return (
    <ScrollView
      ref={wheel}
      nestedScrollEnabled
      showsVerticalScrollIndicator={false}
      // Browsers stop at each child where pages are enabled, phones at each interval.
      pagingEnabled
      snapToInterval={ENTRY_HEIGHT}
      decelerationRate="fast"
      scrollEventThrottle={16}
      onLayout={() => turnTo(chosen, false)}
      onTouchStart={() => {
        byFinger.current = true;
        aimedAt.current = null;
      }}
      onScroll={follow}
      style={[{ height: WHEEL_HEIGHT, flexGrow: 0 }, forBrowsers]}
      contentContainerStyle={{ paddingVertical: BAND_TOP }}
    >
      {entries.map((entry, index) => (
        <WheelEntry
          key={entry}
          label={label}
          entry={entry}
          index={index}
          isChosen={index === chosen}
          width={width}
          onPress={press}
        />
      ))}
    </ScrollView>
  );
}

interface WheelEntryProps {
  label: string;
  entry: string;
  index: number;
  isChosen: boolean;
  width: number;
  onPress: (index: number) => void;
}

/** Because of `memo`, only the entries that pass the band are drawn again while a wheel of a hundred years turns. */
const WheelEntry = memo(function WheelEntry({
  label,
  entry,
  index,
  isChosen,
  width,
  onPress,
}: WheelEntryProps) {
  return (
    <Touchable
      accessibilityLabel={`${label} ${entry}`}
      aria-selected={isChosen}
      // The Tab key reaches only the chosen entry, because the others would turn the wheel as the focus passes. From the
      // chosen entry, the arrow keys turn the wheel.
      tabIndex={isChosen ? 0 : -1}
      onPress={() => onPress(index)}
      style={{ height: ENTRY_HEIGHT, width }}
    >
      <Text
        align="center"
        numberOfLines={1}
        maxFontSizeMultiplier={1.3}
        color={isChosen ? 'textPrimary' : 'textMuted'}
        weight={isChosen ? 'semiBold' : 'regular'}
        style={isChosen ? { fontSize: 24, lineHeight: 32 } : { fontSize: 18, lineHeight: 24 }}
      >
        {entry}
      </Text>
    </Touchable>
  );
});
