/*
 * Draws a chosen value as a single framed row: an icon, the title with an optional line below it,
 * and one button at the end. It holds no state, so the caller decides what the button does and
 * swaps the row for an empty field once the value is gone.
 */
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { spacing } from '@/theme/tokens';

interface ChosenRowProps {
  icon: IconName;
  title: string;
  subtitle?: string;
  /** What the button at its end does, for screen readers. */
  actionLabel: string;
  /**
   * The forms use the cross where the button clears the value, and the pencil where it opens the
   * picker again.
   */
  actionIcon: 'close-circle' | 'pencil';
  onAction: () => void;
}

/** A value that was chosen, with a button to clear or change it. */
export function ChosenRow({ icon, title, subtitle, actionLabel, actionIcon, onAction }: ChosenRowProps) {
  return (
    <Row
      gap={12}
      background="inputBackground"
      border="inputBorder"
      radius="md"
      style={{
        minHeight: 60,
        paddingLeft: 16,
        paddingRight: 4,
        paddingVertical: 6,
        marginBottom: spacing.sm,
      }}
    >
      <Icon name={icon} color="iconSecondary" />
      <Column fill gap={2}>
        <WholeWords oneLine weight="medium">
          {title}
        </WholeWords>
        {subtitle ? (
          <Text size="note" color="textQuiet">
            {subtitle}
          </Text>
        ) : null}
      </Column>
      <IconButton icon={actionIcon} label={actionLabel} color="iconSecondary" onPress={onAction} />
    </Row>
  );
}
