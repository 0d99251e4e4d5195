/*
 * Draws one tappable heading whose chevron and expanded state follow `collapsed`. It keeps no
 * state of its own, so the caller must flip that value in `onToggle` and leave out the rows below.
 */
import { Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';

interface ChannelSectionHeaderProps {
  title: string;
  icon: IconName;
  /**
   * Screen readers get the opposite value, as `aria-expanded` says whether the rows are open.
   */
  collapsed: boolean;
  onToggle: () => void;
}

/** A heading that folds away the rows below it. */
export function ChannelSectionHeader({ title, icon, collapsed, onToggle }: ChannelSectionHeaderProps) {
  return (
    <Touchable aria-expanded={!collapsed} onPress={onToggle}>
      <Row gap="sm" padX={12} padY="sm">
        <Icon name={icon} size={16} color="textQuiet" />
        <Text fill capitals size="note" weight="semiBold" color="textQuiet">
          {title}
        </Text>
        <Icon name={collapsed ? 'chevron-forward' : 'chevron-down'} size={18} color="textQuiet" />
      </Row>
    </Touchable>
  );
}
