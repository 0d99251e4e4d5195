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

/** What it means; or the colour by which the thing is known, also one that comes from a table of colours. */
export type BadgeTone = keyof typeof TONES | ColorValue | (string & {});

export interface BadgeProps {
  label: string;
  tone?: BadgeTone;
  icon?: IconName;
  /** Shown in capitals; screen readers still hear a word. */
  capitals?: boolean;
  /** On the full colour, for what must be seen first. */
  isFilled?: boolean;
  /** Of the words on the full colour, unless they would be hard to read. */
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
    // Of its own width also in a column.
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
          // Beside a name it would leave too little room, or break its own words.
          maxFontSizeMultiplier={1.5}
        >
          {label}
        </Text>
      </Row>
    </Row>
  );
}
