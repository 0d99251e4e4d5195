import { inkOn } from '@/theme/ink';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Row } from './Box';
import { Icon, type IconName } from './Icon';
import { Text } from './Text';
import { useColor, useStatusInk, type ColorValue } from './useColor';

const TONES = {
  neutral: 'iconMuted',
  info: colors.blue[400],
  success: 'success',
  warning: 'alert',
  danger: 'destructive',
} as const satisfies Record<string, ColorValue>;

/** What the badge means, or a color: one of the theme, or one from a table of colors, such as that of a status. */
export type BadgeTone = keyof typeof TONES | ColorValue | (string & {});

export interface BadgeProps {
  label: string;
  tone?: BadgeTone;
  icon?: IconName;
  /** Shown in capitals; screen readers still hear a word. */
  capitals?: boolean;
  /** Fills the badge with its full color, for what must be seen first. */
  isFilled?: boolean;
  /** The color of the words in a filled badge, unless they would be hard to read. */
  ink?: string;
  /** What a screen reader says in place of the label. */
  accessibilityLabel?: string;
}

/** A state or a kind in a word or two. */
export function Badge({
  label,
  tone = 'neutral',
  icon,
  capitals,
  isFilled = false,
  ink = colors.white,
  accessibilityLabel,
}: BadgeProps) {
  const color = useColor(tone in TONES ? TONES[tone as keyof typeof TONES] : (tone as ColorValue));
  const readable = useStatusInk(color);
  const words = isFilled ? inkOn(color, ink) : readable;
  return (
    // The outer row keeps the badge as wide as its words, also in a column that would stretch it.
    <Row style={{ flexShrink: 1 }}>
      <Row
        role={accessibilityLabel ? 'img' : undefined}
        aria-label={accessibilityLabel}
        gap="xs"
        padX="sm"
        padY={2}
        radius="sm"
        background={isFilled ? (color as `#${string}`) : tint(color, '22')}
        style={{ flexShrink: 1 }}
      >
        {icon && <Icon name={icon} size={14} color={words} />}
        <Text
          shrink
          capitals={capitals}
          size="note"
          weight="bold"
          color={words}
          // Larger words would leave too little room for a name beside the badge, or would break.
          maxFontSizeMultiplier={1.5}
        >
          {label}
        </Text>
      </Row>
    </Row>
  );
}
