import { Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';

/** What one must know before filling in the form below. */
export function ConsentNotice({ icon, color, text }: { icon: IconName; color: ColorValue; text: string }) {
  const ground = useColor(color);
  return (
    <Row
      gap={12}
      align="start"
      radius="md"
      pad="md"
      background={tint(ground, '20')}
      border={tint(ground, '80')}
    >
      <Icon name={icon} size={24} color={color} />
      <Text fill>{text}</Text>
    </Row>
  );
}
