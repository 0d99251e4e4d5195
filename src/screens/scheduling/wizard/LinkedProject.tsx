/*
 * Draws a text beside an icon in one colour, on a background tinted with the same colour.
 */
import { Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';

interface LinkedProjectProps {
  text: string;
  icon: IconName;
  color?: ColorValue;
}

/** Says to which project an event belongs, or that it belongs to none. */
export function LinkedProject({ text, icon, color = 'success' }: LinkedProjectProps) {
  // `color` may be a name from the theme, so useColor resolves it for tint, while Icon and Text
  // take it as it is.
  return (
    <Row gap="sm" padX="md" padY={12} radius="md" background={tint(useColor(color), '20')}>
      <Icon name={icon} color={color} />
      <Text fill weight="semiBold" color={color}>
        {text}
      </Text>
    </Row>
  );
}
