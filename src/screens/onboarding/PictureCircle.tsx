import type { ReactNode } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { Disc } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import type { ColorValue } from '@/components/basics/useColor';
import { colors } from '@/theme/tokens';

/** The size for which the pictures are drawn. On other screens they are scaled as a whole. */
const DRAWN_SIZE = 220;
const MAX_SIZE = 300;

interface PictureCircleProps {
  /** On the small disc at the lower right. */
  badge: { icon: IconName; color: ColorValue; hasDot?: boolean };
  children: ReactNode;
}

/** Decoration: screen readers pass over it. */
export function PictureCircle({ badge, children }: PictureCircleProps) {
  const { width, height } = useWindowDimensions();
  const size = Math.min(width * 0.55, height * 0.36, MAX_SIZE);
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={{ width: size, height: size, alignItems: 'center', justifyContent: 'center' }}
    >
      <View style={{ width: DRAWN_SIZE, height: DRAWN_SIZE, transform: [{ scale: size / DRAWN_SIZE }] }}>
        <Disc size={DRAWN_SIZE} background="card" style={{ overflow: 'hidden' }}>
          {children}
        </Disc>
        <Disc
          size={60}
          background={colors.white}
          style={{ position: 'absolute', right: 4, bottom: 4, boxShadow: '0 4px 14px #00000040' }}
        >
          <Icon name={badge.icon} size={32} color={badge.color} />
          {badge.hasDot && (
            <Disc
              size={13}
              background={colors.actionsRedHue}
              border={colors.white}
              style={{ position: 'absolute', top: 12, right: 14, borderWidth: 2 }}
            />
          )}
        </Disc>
      </View>
    </View>
  );
}
