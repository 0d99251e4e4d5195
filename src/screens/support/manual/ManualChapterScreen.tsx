/*
 * Lists the articles of one chapter that the reader may see. The outer component turns the key
 * from the route into a chapter and answers an unknown key with a notice. The inner one takes the
 * manual, filters it and asks to close if the chapter isn't for this reader. A pressed article
 * opens by its id.
 */
import type { SupportItem } from '@/api/support/items';
import { chapterVisibleTo, MANUAL_CHAPTER_BY_KEY, type ManualChapterDef } from '@/api/support/manual';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { Notice } from '@/components/states/Notice';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { SupportRoutes } from '../routes';
import { ArticleListItem, ArticleTexts } from './ArticleListItem';
import { forReaders, useCloseWhen, useManual } from './useManual';

type Props = ScreenProps<SupportRoutes, 'ManualChapter'>;

export function ManualChapterScreen({ route, navigation }: Props) {
  const chapter = MANUAL_CHAPTER_BY_KEY.get(route.params.chapterKey);
  if (!chapter) {
    return (
      <Screen header={<ScreenHeader title="User Manual" onBack={navigation.goBack} />}>
        <Notice icon="book-outline" color="destructive" title="Chapter not found." />
      </Screen>
    );
  }
  // The hooks for the manual live in a component of their own, since they may not come after the
  // early return above.
  return <Chapter chapter={chapter} navigation={navigation} />;
}

interface ChapterProps extends Pick<Props, 'navigation'> {
  chapter: ManualChapterDef;
}

const Chapter = forReaders(function Chapter({ chapter, navigation }: ChapterProps) {
  const manual = useManual();
  // This stays undefined until the manual is there, and an empty list means that it is there but
  // holds nothing for this reader.
  const articles = manual.data?.filter(
    (article) => article.metadata.chapter === chapter.key && manual.isVisible(article),
  );
  // The chapter is judged by the articles left after the filter, and not before they are known, so
  // the screen doesn't close while loading.
  const isHidden =
    articles !== undefined && !chapterVisibleTo(chapter, articles, manual.profile, manual.level);
  // Until the screen has closed, the header shows the general title and the list is left out, so
  // nothing of a hidden chapter appears.
  useCloseWhen(isHidden, navigation);
  return (
    <Screen
      scroll={false}
      header={
        isHidden ? (
          <ScreenHeader title="User Manual" onBack={navigation.goBack} />
        ) : (
          <ScreenHeader title={chapter.title} subtitle={chapter.subtitle} onBack={navigation.goBack} />
        )
      }
    >
      {!isHidden && (
        <LoadedList<SupportItem>
          {...manual}
          data={articles}
          failedTitle="Could not load the manual."
          isCard
          keyOf={({ id }) => id}
          renderItem={(article) => (
            <ArticleListItem onPress={() => navigation.navigate('ManualArticle', { articleId: article.id })}>
              <ArticleTexts article={article} />
            </ArticleListItem>
          )}
          empty={<EmptyState icon="book-outline" title="No articles in this chapter yet." />}
        />
      )}
    </Screen>
  );
});
