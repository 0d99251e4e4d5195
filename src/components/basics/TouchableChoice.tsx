import { tint } from '@/theme/tint';
import { colors, radii } from '@/theme/tokens';

import { Touchable, type TouchableProps } from './Touchable';
import { useColor, useLine, type ColorValue } from './useColor';

/** The opacity of the color on the chosen answer, as two hexadecimal digits. */
const OPACITIES = { filled: 'FF', tinted: '20', faint: '10' } as const;

export interface TouchableChoiceProps extends TouchableProps {
  isChosen: boolean;
  /** The color while the answer is chosen. */
  color?: ColorValue;
  look?: keyof typeof OPACITIES;
  /** The background while the answer isn't chosen. */
  background?: ColorValue;
  border?: ColorValue;
}

/** A framed answer that lights up when it is chosen: a radio button, unless it is given another role. */
export function TouchableChoice({
  isChosen,
  color = colors.hvRed,
  look = 'tinted',
  background = 'surface',
  border = 'cardBorder',
  style,
  ...rest
}: TouchableChoiceProps) {
  const fill = useColor(color);
  const strongLine = useLine(color);
  const ground = useColor(background);
  const quietLine = useColor(border);
  const line = look === 'filled' ? fill : strongLine;
  return (
    <Touchable
      accessibilityRole="radio"
      aria-checked={isChosen}
      style={[
        { minHeight: 48, borderWidth: 1, borderRadius: radii.md },
        isChosen
          ? {
              borderColor: line,
              // Makes the line thicker without moving what it frames.
              boxShadow: `inset 0 0 0 1px ${line}`,
              backgroundColor: tint(fill, OPACITIES[look]),
            }
          : { borderColor: quietLine, backgroundColor: ground },
        style,
      ]}
      {...rest}
    />
  );
}
