import {
  createContext,
  useContext,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type ReactNode,
  type RefObject,
} from 'react';
import { StyleSheet, type ViewStyle } from 'react-native';

import type { SupportItem } from '@/api/support/items';
import {
  articleMatchesSearch,
  filterVisibleManual,
  MANUAL_CHAPTERS,
  prepareSearch,
  type ManualChapterGroup,
} from '@/api/support/manual';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { ChoiceSearch } from '@/components/lists/ChoiceList';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useSettledTaps } from '@/components/screen/SettledTaps';
import { EmptyState } from '@/components/states/EmptyState';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useOnceShown } from '@/lib/state/useOnceShown';

import type { SupportRoutes } from '../routes';
import { ArticleListItem, ArticleTexts } from './ArticleListItem';
import { ChapterCard } from './ChapterCard';
import { forReaders, useManual, type Manual } from './useManual';

type Navigation = ScreenProps<SupportRoutes, 'UserManual'>['navigation'];

export const UserManualScreen = forReaders(ManualHome);

function ManualHome({ navigation }: ScreenProps<SupportRoutes, 'UserManual'>) {
  const manual = useManual();
  return (
    <Screen scroll={false} header={<ScreenHeader title="User Manual" onBack={navigation.goBack} />}>
      <Searchable manual={manual} navigation={navigation} />
    </Screen>
  );
}

interface ListProps {
  manual: Manual;
  navigation: Navigation;
}

/** The search is apart from the screen, so that a typed letter doesn't draw the whole screen again. */
function Searchable({ manual, navigation }: ListProps) {
  const [text, setText] = useState('');
  const [isScrolled, setScrolled] = useState(false);
  const [turn, setTurn] = useState(0);
  const isSearching = text.trim() !== '';
  const isShown = useOnceShown();
  const textBefore = useDeferredValue(text);
  const { data, isVisible } = manual;
  const readable = data?.filter(isVisible);
  useSettledTaps(text);
  const markScrolled = () => setScrolled(true);
  useEffect(() => {
    if (data) prepareSearch(data);
  }, [data]);
  return (
    <>
      <ChoiceSearch
        text={text}
        onChangeText={(typed) => {
          setText(typed);
          if (!isScrolled) return;
          setScrolled(false);
          setTurn(turn + 1);
        }}
        placeholder="Search the manual…"
      />
      <Column fill>
        {/* If the user empties the field, the chapters show at once, and the hidden list of hits changes later. */}
        <SearchedText value={isSearching ? text : textBefore}>
          <Layer isShown={!isSearching}>
            <Chapters manual={manual} navigation={navigation} />
          </Layer>
          {(isShown || isSearching) && (
            // The hits are drawn in advance, so that the first letter only has to fill them. A new `key` scrolls them to the
            // top.
            <Layer key={turn} isShown={isSearching}>
              <Hits {...{ manual, readable, navigation, isScrolled }} onScroll={markScrolled} />
            </Layer>
          )}
        </SearchedText>
      </Column>
    </>
  );
}

/** One of two layers that lie on top of each other, of which only one shows. */
function Layer({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  const [isLaidOut, setLaidOut] = useState(isShown);
  return (
    <Column
      onLayout={() => setLaidOut(true)}
      style={[StyleSheet.absoluteFill, !isShown && (isLaidOut ? HIDDEN : UNSEEN)]}
    >
      {children}
    </Column>
  );
}

/** Hides a layer until it is laid out. With `HIDDEN`, this would only happen at the first letter. */
const UNSEEN: ViewStyle = { opacity: 0, zIndex: -1 };

/** Some browsers can keep the layout of a hidden layer, which then shows sooner. */
const HIDDEN = (
  globalThis.CSS?.supports?.('content-visibility', 'hidden')
    ? { contentVisibility: 'hidden', zIndex: -1 }
    : { display: 'none' }
) as ViewStyle;

function Chapters({ manual, navigation }: ListProps) {
  const { data, profile, level } = manual;
  return (
    <LoadedList<ManualChapterGroup>
      {...manual}
      data={data && filterVisibleManual(data, MANUAL_CHAPTERS, profile, level)}
      failedTitle="Could not load the manual."
      columns={useColumns({ width: 'text', most: 2 })}
      isDense
      keyOf={({ chapter }) => chapter.key}
      renderItem={({ chapter, articles }) => (
        <ChapterCard
          chapter={chapter}
          articleCount={articles.length}
          onPress={() => navigation.navigate('ManualChapter', { chapterKey: chapter.key })}
        />
      )}
      empty={<EmptyState icon="book-outline" title="Your manual is empty. Ask an admin to add content." />}
    >
      <Text size="label" color="textSecondary">
        Help and how-to articles, organized by topic. Only chapters relevant to your role are shown.
      </Text>
    </LoadedList>
  );
}

/** Enough hits to fill a tall window. */
const HITS_AT_ONCE = 40;
/** How many hits fit above a phone's keyboard. */
const HITS_IN_SIGHT = 4;

/** Stops at `most` hits, so that nobody waits for those far below. */
function firstHits(articles: readonly SupportItem[], text: string, most: number): SupportItem[] {
  const hits: SupportItem[] = [];
  for (const article of articles) {
    if (hits.length === most) break;
    if (articleMatchesSearch(article, text)) hits.push(article);
  }
  return hits;
}

/** The text for which hits are listed. */
const SearchedText = createContext('');
/** The articles that were found. Rows take theirs from here, so that a letter doesn't draw the whole list again. */
const FoundHits = createContext<readonly SupportItem[]>([]);

interface HitsProps extends ListProps {
  readable: SupportItem[] | undefined;
  isScrolled: boolean;
  onScroll: () => void;
}

function Hits({ manual, readable, navigation, isScrolled, onScroll }: HitsProps) {
  const text = useContext(SearchedText);
  const [most, setMost] = useState(HITS_AT_ONCE);
  const mostNow = text ? most : HITS_IN_SIGHT;
  const hits = useMemo(() => firstHits(readable ?? [], text, mostNow), [readable, text, mostNow]);
  // If there are more hits than before, rows for them are added a moment later.
  const countBefore = useDeferredValue(hits.length);
  const count = Math.min(hits.length, Math.max(HITS_IN_SIGHT, countBefore));
  // The text is needed only if there are no hits. Otherwise each letter would draw the list again.
  const textWithout = count ? '' : text;
  const shown = useRef(hits);
  useLayoutEffect(() => {
    shown.current = hits;
  }, [hits]);
  return (
    <FoundHits value={hits}>
      <LoadedList<number>
        {...manual}
        data={readable && placesFor(count)}
        loadMore={() => count === most && setMost(most + HITS_AT_ONCE)}
        failedTitle="Could not load the manual."
        isCard
        linesAtOnce={HITS_IN_SIGHT}
        // Each letter fills all rows that are ready, so there are only a few until the user scrolls.
        screensReady={isScrolled ? 5 : 2}
        // Even a short scroll counts, since it hides the first hit.
        onAway={onScroll}
        keyOf={String}
        renderItem={(place) => <HitRow {...{ place, shown, navigation }} />}
        empty={<EmptyState icon="search" title={`No articles match "${textWithout}"`} />}
      />
    </FoundHits>
  );
}

const placesFor = (count: number) => Array.from({ length: count }, (_, place) => place);

/** The press follows within this time after the touch has ended. */
const PRESS_MS = 500;

interface HitRowProps extends Pick<ListProps, 'navigation'> {
  place: number;
  /** The articles that the rows show at the moment. */
  shown: RefObject<readonly SupportItem[]>;
}

function HitRow({ place, shown, navigation }: HitRowProps) {
  const isThere = place < useContext(FoundHits).length;
  // The article that was touched, since a typed letter may change the row while a finger rests on it.
  const touch = useRef<{ on?: SupportItem; endedAt?: number }>(undefined);
  return (
    isThere && (
      <ArticleListItem
        onTouchStart={() => (touch.current = { on: shown.current[place] })}
        onTouchEnd={() => touch.current && (touch.current.endedAt = performance.now())}
        onTouchCancel={() => (touch.current = undefined)}
        onPress={() => {
          const now = shown.current[place];
          const { on = now, endedAt = Infinity } = touch.current ?? {};
          // A finger that slid off the row makes no press, so a later press isn't about the article that it touched.
          const isPress = performance.now() < endedAt + PRESS_MS;
          const pressed = isPress ? on : now;
          if (pressed) navigation.navigate('ManualArticle', { articleId: pressed.id });
        }}
      >
        <HitTexts place={place} />
      </ArticleListItem>
    )
  );
}

function HitTexts({ place }: { place: number }) {
  const article = useContext(FoundHits)[place];
  return article && <ArticleTexts article={article} />;
}
