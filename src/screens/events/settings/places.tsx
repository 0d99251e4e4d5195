import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';

interface PlacesTitleProps {
  title: string;
  /** Only for who may. */
  onAdd?: () => void;
}

export function PlacesTitle({ title, onAdd }: PlacesTitleProps) {
  return (
    <Row justify="between" gap="md" style={{ minHeight: 44 }}>
      <Text shrink size="heading" weight="bold" heading={2}>
        {title}
      </Text>
      {onAdd && <TextButton label="Add" onPress={onAdd} />}
    </Row>
  );
}

export function NonePlaced({ text, onAdd }: { text: string; onAdd?: () => void }) {
  return (
    <Column center pad="lg" gap="sm" border radius="md" style={{ borderStyle: 'dashed' }}>
      <Text color="textSecondary">{text}</Text>
      {onAdd && <TextButton label="Add the first one" onPress={onAdd} />}
    </Column>
  );
}
