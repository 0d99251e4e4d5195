import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import { TouchableCard } from '../basics/TouchableCard';
import type { ColorValue } from '../basics/useColor';
import { WholeWords } from '../basics/WholeWords';

export interface Choice {
  icon: IconName;
  title: string;
  subtitle: string;
  color: ColorValue;
}

interface ChoiceRowProps extends Choice {
  /** A sheet needs another background than a screen. */
  background?: ColorValue;
  onPress: () => void;
}

/** One of a few ways to go on, with a line about what it leads to. */
export function ChoiceRow({ icon, title, subtitle, color, ...card }: ChoiceRowProps) {
  return (
    <TouchableCard {...card}>
      <Row gap={12}>
        <IconDisc icon={icon} color={color} size={40} />
        <Column fill gap={2}>
          <WholeWords size="action" weight="semiBold">
            {title}
          </WholeWords>
          <Text size="label" color="textSecondary">
            {subtitle}
          </Text>
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}
