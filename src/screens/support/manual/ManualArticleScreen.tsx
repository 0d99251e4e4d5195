/*
 * Shows one article of the manual, followed by links to others from its chapter. The article is
 * looked up by its id in the whole manual and then checked against what the reader may see. If it
 * is hidden, nothing of it is drawn and the screen is asked to close. A related article replaces
 * this one in the navigation, so that going back doesn't lead through each article that was read.
 */
import type { SupportItem } from '@/api/support/items';
import {
  isGateable,
  MANUAL_CHAPTER_BY_KEY,
  MANUAL_FLAG_LABELS,
  requiredFlagsOf,
  requiredLevelOf,
} from '@/api/support/manual';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Divider } from '@/components/basics/Divider';
import { Text } from '@/components/basics/Text';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { MarkdownBody } from '@/components/markdown/MarkdownBody';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Notice } from '@/components/states/Notice';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { SupportRoutes } from '../routes';
import { forReaders, useCloseWhen, useManual } from './useManual';

const MOST_RELATED = 5;

type Props = ScreenProps<SupportRoutes, 'ManualArticle'>;

export const ManualArticleScreen = forReaders(ArticlePage);

function ArticlePage({ route, navigation }: Props) {
  const loaded = useManual();
  const { data, oldSince, isVisible } = loaded;
  // The search ignores visibility, so that a hidden article can be told from one that doesn't
  // exist.
  const article = data?.find(({ id }) => id === route.params.articleId);
  // This is undefined if there is no article or its chapter isn't known. There are no related
  // articles then.
  const chapter = MANUAL_CHAPTER_BY_KEY.get(article?.metadata.chapter);
  // While the manual loads there is no article, and this stays false, so the screen doesn't close
  // too early. It can turn true later if new data or rights hide the article.
  const isHidden = article !== undefined && !isVisible(article);
  useCloseWhen(isHidden, navigation);

  // A visible article shows its chapter's title, or "Article" if the chapter is unknown. A hidden
  // one also shows "Article", so that its chapter isn't given away. Without an article, the title
  // is "Not found" once data is there and empty before.
  const title = article ? (!isHidden && chapter?.title) || 'Article' : data ? 'Not found' : '';
  // Visibility is checked before the list is cut, so that hidden articles take up no places. If
  // the chapter has eight others and three are hidden, the remaining five are all listed.
  const related = (chapter && data ? data : [])
    .filter(({ id, metadata }) => id !== article?.id && metadata.chapter === chapter?.key)
    .filter(isVisible)
    .slice(0, MOST_RELATED);
  return (
    <Screen header={<ScreenHeader title={title} onBack={navigation.goBack} />} oldSince={oldSince}>
      {!article ? (
        <NotLoaded
          {...loaded}
          failedTitle="Could not load the manual."
          empty={<Notice icon="book-outline" color="destructive" title="That article isn't available." />}
        />
      ) : (
        !isHidden && (
          <>
            <Article article={article} />
            {related.length > 0 && (
              <RowGroup title="RELATED">
                {related.map(({ id, title }) => (
                  <ListRow
                    key={id}
                    title={title}
                    onPress={() => navigation.replace('ManualArticle', { articleId: id })}
                  />
                ))}
              </RowGroup>
            )}
          </>
        )
      )}
    </Screen>
  );
}

function Article({ article }: { article: SupportItem }) {
  // The body is trimmed only for the test, so white space alone counts as unwritten, while a real
  // body is passed on unchanged.
  const { title, subtitle, body } = article;
  return (
    <Column gap="md">
      <Column gap="xs">
        <Text size="headline" weight="bold" color="textHeading" heading={2}>
          {title}
        </Text>
        {subtitle && <Text color="textSecondary">{subtitle}</Text>}
      </Column>
      <PermissionChips requiredLevel={requiredLevelOf(article)} requiredFlags={requiredFlagsOf(article)} />
      <Divider inset={0} />
      {body?.trim() ? (
        <MarkdownBody source={body} />
      ) : (
        <Card>
          <Text color="textSecondary" style={{ fontStyle: 'italic' }}>
            Content for this article hasn&apos;t been written yet. Admins can add it via the Support Hub
            editor.
          </Text>
        </Card>
      )}
    </Column>
  );
}

interface PermissionChipsProps {
  requiredLevel: number;
  requiredFlags: readonly string[];
}

/** For whom the article is, if not for everybody. */
function PermissionChips({ requiredLevel, requiredFlags }: PermissionChipsProps) {
  // Level 1 or lower without flags means no limits, so no empty row is left behind. Level 3
  // without flags gives the single badge "Level 3+". A flag that `isGateable` turns down is shown
  // by its raw name.
  if (requiredLevel <= 1 && requiredFlags.length === 0) return null;
  return (
    <Row wrap gap="xs">
      {requiredLevel > 1 && <Badge tone="accent" label={`Level ${requiredLevel}+`} />}
      {requiredFlags.map((flag) => (
        <Badge key={flag} label={isGateable(flag) ? MANUAL_FLAG_LABELS[flag] : flag} />
      ))}
    </Row>
  );
}
