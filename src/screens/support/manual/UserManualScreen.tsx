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

/** Apart from the screen, which needn't be drawn again at each letter. */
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
        {/* Whoever empties the field waits for the chapters only. */}
        <SearchedText value={isSearching ? text : textBefore}>
          <Layer isShown={!isSearching}>
            <Chapters manual={manual} navigation={navigation} />
          </Layer>
          {(isShown || isSearching) && (
            // There before the first letter, which then only fills it. Whoever has scrolled sees the next hits from their top.
            <Layer key={turn} isShown={isSearching}>
              <Hits {...{ manual, readable, navigation, isScrolled }} onScroll={markScrolled} />
            </Layer>
          )}
        </SearchedText>
      </Column>
    </>
  );
}

/** One of two that lie over each other. */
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

/** Only until it is laid out: what was hidden before would have to be at the first letter. */
const UNSEEN: ViewStyle = { opacity: 0, zIndex: -1 };

/** Browsers that can keep what they laid out, which then shows again sooner. */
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

/** Fills a tall window too. */
const HITS_AT_ONCE = 40;
/** As many as stand above a phone's keyboard. */
const HITS_IN_SIGHT = 4;

/** Nobody waits for hits that are far below. */
function firstHits(articles: readonly SupportItem[], text: string, most: number): SupportItem[] {
  const hits: SupportItem[] = [];
  for (const article of articles) {
    if (hits.length === most) break;
    if (articleMatchesSearch(article, text)) hits.push(article);
  }
  return hits;
}

/** What the hits are for. */
const SearchedText = createContext('');
/** Each row looks up here what stands in its place, so that a letter draws neither the list nor the rows anew. */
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
  // More rows than were there follow a moment later.
  const countBefore = useDeferredValue(hits.length);
  const count = Math.min(hits.length, Math.max(HITS_IN_SIGHT, countBefore));
  // Told only where it shows, or each letter would draw the list anew.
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
        // Whoever types gets all that are ready filled anew, whoever scrolls wants more of them.
        screensReady={isScrolled ? 5 : 2}
        // A little is enough to hide the first one.
        onAway={onScroll}
        keyOf={String}
        renderItem={(place) => <HitRow {...{ place, shown, navigation }} />}
        empty={<EmptyState icon="search" title={`No articles match "${textWithout}"`} />}
      />
    </FoundHits>
  );
}

const placesFor = (count: number) => Array.from({ length: count }, (_, place) => place);

/** Within that a touch that ends becomes a press. */
const PRESS_MS = 500;

interface HitRowProps extends Pick<ListProps, 'navigation'> {
  place: number;
  /** What the rows show at the moment. */
  shown: RefObject<readonly SupportItem[]>;
}

function HitRow({ place, shown, navigation }: HitRowProps) {
  const isThere = place < useContext(FoundHits).length;
  // A letter may change the row while a finger rests on it.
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
          // One that slid away presses nothing.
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
