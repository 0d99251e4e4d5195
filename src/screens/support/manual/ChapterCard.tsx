/*
 * Draws a chapter of the manual as a pressable card with its icon, texts and number of articles.
 * The texts are built once and put in one of two places, depending on the reader's text size.
 */
import type { ManualChapterDef } from '@/api/support/manual';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { useColor } from '@/components/basics/useColor';
import { useIsTextLarge } from '@/components/basics/useTextRoom';
import { WholeWords } from '@/components/basics/WholeWords';
import { tint } from '@/theme/tint';

interface ChapterCardProps {
  chapter: ManualChapterDef;
  /**
   * The caller does the counting, since nothing here knows which articles the reader may see.
   */
  articleCount: number;
  onPress: () => void;
}

export function ChapterCard({ chapter, articleCount, onPress }: ChapterCardProps) {
  // The background needs the colour itself to tint it, while `Icon` takes the name.
  const accent = useColor('accent');
  // This also lifts the limit of one line from the subtitle, not just its place in the card.
  const isTextLarge = useIsTextLarge();
  const texts = (
    <>
      <WholeWords weight="semiBold" least="note">
        {chapter.title}
      </WholeWords>
      <Text size="note" color="textSecondary" numberOfLines={isTextLarge ? undefined : 1}>
        {chapter.subtitle}
      </Text>
    </>
  );
  // The label joins title and count, as in "Safety, 3 articles". It leaves out the subtitle.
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
        {/* Large text is shown below instead, with the whole width for itself. */}
        <Column fill gap={2}>
          {!isTextLarge && texts}
        </Column>
        <Badge label={String(articleCount)} />
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
      {isTextLarge && (
        <Column gap={2} padY="xs">
          {texts}
        </Column>
      )}
    </TouchableCard>
  );
}
