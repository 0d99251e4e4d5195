import { BlurView } from 'expo-blur';
import { LinearGradient } from 'expo-linear-gradient';
import { useState, type ReactNode } from 'react';
import { StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { whileSeen } from '@/lib/whileSeen';
import { useAppSettings } from '@/theme/AppSettings';
import { tint } from '@/theme/tint';
import { spacing } from '@/theme/tokens';

import { useIpadWindowControlsPadding } from './useIpadWindowControlsPadding';

/** The height of the fade below the header's content. What scrolls under the header starts that much further down. */
export const STICKY_HEADER_FADE_HEIGHT = 24;

interface StickyHeaderProps {
  children?: ReactNode;
  /**
   * Whether the header has a blurred background. Without it, the header only takes its room: blurring costs time in each
   * frame of a scroll.
   */
  hasGround?: boolean;
  bottomPadding?: number;
  style?: StyleProp<ViewStyle>;
  /** Called with the height of the content, without the fade. */
  onHeightChange?: (height: number) => void;
}

/** A header that floats over scrolling content, and fades it out. */
export function StickyHeader({
  children,
  hasGround = true,
  bottomPadding = spacing.sm,
  style,
  onHeightChange,
}: StickyHeaderProps) {
  const { theme, themeMode } = useAppSettings();
  const insets = useSafeAreaInsets();
  const windowControls = useIpadWindowControlsPadding();
  const [height, setHeight] = useState(0);

  const shade = (opacity: string) => tint(theme.background, opacity);

  return (
    <View
      pointerEvents="box-none"
      style={{
        position: 'absolute',
        top: 0,
        left: 0,
        right: 0,
        zIndex: 10,
        height: height + STICKY_HEADER_FADE_HEIGHT,
      }}
    >
      {hasGround && (
        <>
          <BlurView
            intensity={80}
            tint={themeMode === 'dark' ? 'dark' : 'light'}
            pointerEvents="none"
            style={{ position: 'absolute', top: 0, left: 0, right: 0, height }}
          />
          <LinearGradient
            colors={[
              shade('FA'),
              shade('FA'),
              shade('D9'),
              shade('99'),
              shade('4D'),
              shade('14'),
              shade('00'),
            ]}
            locations={[0, 0.5, 0.65, 0.78, 0.88, 0.96, 1]}
            pointerEvents="none"
            style={StyleSheet.absoluteFill}
          />
        </>
      )}
      <View
        pointerEvents="box-none"
        onLayout={whileSeen(({ height: measured }) => {
          setHeight(measured);
          onHeightChange?.(measured);
        })}
        style={[
          {
            paddingTop: insets.top + spacing.sm,
            paddingBottom: bottomPadding,
            paddingLeft: insets.left + spacing.lg + windowControls,
            paddingRight: insets.right + spacing.lg,
          },
          style,
        ]}
      >
        {children}
      </View>
    </View>
  );
}
