/*
 * Gives lists of places a shared title and a shared look for when they are empty. Both take an
 * optional onAdd, and without it their button is left out.
 */
import { Column } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';

interface PlacesTitleProps {
  title: string;
  /** Absent if the user may not add any. */
  onAdd?: () => void;
}

export function PlacesTitle({ title, onAdd }: PlacesTitleProps) {
  return <SectionTitle title={title} action={onAdd && <TextButton label="Add" onPress={onAdd} />} />;
}

/**
 * The caller decides when the list is empty; nothing is counted here.
 */
export function NonePlaced({ text, onAdd }: { text: string; onAdd?: () => void }) {
  return (
    <Column center pad="lg" gap="sm" border radius="md" style={{ borderStyle: 'dashed' }}>
      <Text color="textSecondary">{text}</Text>
      {onAdd && <TextButton label="Add the first one" onPress={onAdd} />}
    </Column>
  );
}
