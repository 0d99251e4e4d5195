/*
 * Lays out a pressable card with an icon, a title over two lines of text, and a chevron. It keeps
 * no state and loads nothing: the texts and the action on a press come from its props.
 */
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { WholeWords } from '@/components/basics/WholeWords';

interface SummaryCardProps {
  icon: IconName;
  title: string;
  summary: string;
  /** Shown below the summary, in smaller text. */
  note: string;
  onPress: () => void;
}

/** A card on the home page that sums something up, and opens it. */
export function SummaryCard({ icon, title, summary, note, onPress }: SummaryCardProps) {
  // The title alone is the accessible name, and the rest becomes the hint, such as "2 pickups
  // assigned. Tap to view your airport runs".
  return (
    <TouchableCard accessibilityLabel={title} accessibilityHint={`${summary}. ${note}`} onPress={onPress}>
      <Row gap="md">
        <Icon name={icon} size={24} color="primary" />
        <Column fill gap={2}>
          <Text size="action" weight="bold">
            {title}
          </Text>
          <Text>{summary}</Text>
          <WholeWords size="label" color="textSecondary">
            {note}
          </WholeWords>
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}
