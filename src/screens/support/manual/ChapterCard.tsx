import type { ManualChapterDef } from '@/api/support/manual';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { useColor } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';

interface ChapterCardProps {
  chapter: ManualChapterDef;
  articleCount: number;
  onPress: () => void;
}

export function ChapterCard({ chapter, articleCount, onPress }: ChapterCardProps) {
  const accent = useColor('accent');
  return (
    <TouchableCard
      accessibilityLabel={`${chapter.title}, ${articleCount} articles`}
      onPress={onPress}
      style={{ flexGrow: 1 }}
    >
      <Row gap={12}>
        <Column center radius="sm" background={tint(accent, '22')} style={{ width: 44, height: 44 }}>
          <Icon name={chapter.icon} size={22} color="accent" />
        </Column>
        <Column fill gap={2}>
          <Text weight="semiBold">{chapter.title}</Text>
          <Text size="note" color="textSecondary" numberOfLines={1}>
            {chapter.subtitle}
          </Text>
        </Column>
        <Badge label={String(articleCount)} />
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}
