/*
 * Shows the conversations of one section, or hands over to the screen for texts when the section
 * is 'sms'. The loaded threads pass one filter for section, kind of group and search. Pinned ones
 * then go to a grid above the list, except in channels, and the functions of `chatLines` turn the
 * rest into flat lines, which `renderItem` draws by the property that each carries. The set of
 * folds links the parts: the headings change it, the lines are built from it, and the archive
 * loads only once its fold has been opened.
 */
import { useState } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';

import { GROUP_KINDS, isOfKind, matchesThreadSearch } from '@/api/chat/threadLists';
import type { ThreadSection } from '@/api/chat/types';
import { Column } from '@/components/basics/Box';
import type { IconName } from '@/components/basics/Icon';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { SearchField } from '@/components/fields/SearchField';
import { LoadedList } from '@/components/lists/LoadedList';
import { EmptyState } from '@/components/states/EmptyState';
import type { ScreenProps } from '@/lib/navigation/routes';
import { toggledIn } from '@/lib/toggled';

import type { ChatTabRoutes } from '../routes';

import { ChannelSectionHeader } from './ChannelSectionHeader';
import { channelLines, directMessageLines, groupLines, type ChatLine, type Fold } from './chatLines';
import { OfflineBanner } from './OfflineBanner';
import { PinnedChatsGrid } from './PinnedChatsGrid';
import { KINDS, SECTIONS } from './sections';
import { SmsSectionScreen } from './SmsSectionScreen';
import { ArchivedRow, ThreadRow } from './ThreadRow';
import { useArchive } from './useArchive';
import { useSectionHeader } from './useSectionHeader';
import { useShownThreads } from './useShownThreads';
import { useThreadActions } from './useThreadActions';

type ChatScreenProps = ScreenProps<ChatTabRoutes, 'ChatSection'>;

/** The conversations of one section. */
export function ChatScreen(props: ChatScreenProps) {
  const { section, groupType, channelTag = '' } = props.route.params;
  // The key mounts a new screen for another tag, so no state below it is carried over from the
  // last channel.
  if (section === 'sms') return <SmsSectionScreen key={channelTag} channelTag={channelTag} />;
  // Another section begins without the search of the last one.
  return <SectionScreen key={`${section} ${groupType}`} {...props} section={section} />;
}

/**
 * Serves both as the first state and as the folds during a search of the channels, so it must
 * never be changed in place.
 */
const FOLDED_AT_FIRST: ReadonlySet<Fold> = new Set(['archived']);

function SectionScreen({ section, route }: ChatScreenProps & { section: ThreadSection }) {
  // Only groups have kinds. A `groupType` that isn't among GROUP_KINDS gives undefined: then
  // groups of every kind pass the filter, and the header falls back to the section's own title.
  const kind = section === 'events' ? GROUP_KINDS.find((one) => one === route.params.groupType) : undefined;
  const { searchHint, empty } = SECTIONS[section];
  useSectionHeader(section, kind && KINDS[kind].title);

  const [search, setSearch] = useState('');
  const [folded, setFolded] = useState(FOLDED_AT_FIRST);
  // As the archive begins folded, opening a section doesn't load it. Folding it again later
  // doesn't stop it from being kept up to date.
  const archive = useArchive(!folded.has('archived'));
  const actions = useThreadActions();
  const { data, ...list } = useShownThreads();
  // Stays undefined until there is data, so the list isn't handed an empty array, which would look
  // like a section without conversations.
  const found = data?.filter(
    (thread) =>
      thread.type === section && (!kind || isOfKind(thread, kind)) && matchesThreadSearch(thread, search),
  );
  // Channels have no grid, so a pinned channel stays among the lines. In the other sections
  // `linesOf` leaves the pinned threads out, or they would show twice.
  const pinned = section === 'channels' ? [] : (found?.filter(({ isPinned }) => isPinned) ?? []);

  function linesOf(threads: NonNullable<typeof found>): ChatLine[] {
    // A search opens the starred, global and regional parts, so that no match hides in a folded
    // one. If the user folded 'regional' and then searches for "ny", a regional channel of that
    // name still gets its row.
    if (section === 'channels')
      return channelLines(threads, archive, search.trim() ? FOLDED_AT_FIRST : folded);
    const others = threads.filter(({ isPinned }) => !isPinned);
    if (section === 'dms') return directMessageLines(others);
    // Whether groups are empty is judged with the pinned ones included. If two groups match and
    // both are pinned, `others` is empty but `threads.length` is 2, so no empty state appears
    // under the grid.
    return groupLines(others, threads.length === 0, archive, folded);
  }

  function toggle(fold: Fold) {
    setFolded(toggledIn(folded, fold));
  }

  const { open, unpin, canArchive, archive: putAway, unarchive, showOptions } = actions;
  // Used in two places: by the list when there are no lines at all, and as a line of its own in
  // groups, where the heading of the archive can follow it.
  const nothing = <EmptyState {...empty} />;
  return (
    <GestureHandlerRootView style={{ flex: 1 }}>
      <LoadedList<ChatLine>
        {...list}
        isCard
        linesAtOnce={10}
        data={found && linesOf(found)}
        keyOf={({ key }) => key}
        empty={pinned.length > 0 ? <Column /> : nothing}
        renderItem={(line) => {
          // The lines have no common tag, so the property that is present tells them apart. A new
          // sort of line needs a property of its own and a branch before the last two returns,
          // which count on `state`.
          if ('thread' in line) {
            const { thread } = line;
            return (
              <ThreadRow
                thread={thread}
                canArchive={canArchive(thread)}
                open={open}
                archive={putAway}
                showOptions={showOptions}
              />
            );
          }
          if ('archived' in line)
            return <ArchivedRow thread={line.archived} open={open} unarchive={unarchive} />;
          if ('fold' in line) {
            const { fold, count } = line;
            return <FoldHeader fold={fold} count={count} isFolded={folded.has(fold)} onToggle={toggle} />;
          }
          if (line.state === 'empty') return nothing;
          return <ArchiveState state={line.state} section={section} onRetry={archive.refresh} />;
        }}
      >
        <Column gap="md">
          <SearchField value={search} onChangeText={setSearch} placeholder={searchHint} />
          <OfflineBanner />
          {pinned.length > 0 && <PinnedChatsGrid pinnedThreads={pinned} onPress={open} onUnpin={unpin} />}
        </Column>
      </LoadedList>
    </GestureHandlerRootView>
  );
}

const FOLDS: Record<Fold, { title: string; icon: IconName }> = {
  starred: { title: 'Starred', icon: 'star' },
  global: { title: 'Global', icon: 'globe' },
  regional: { title: 'Regional', icon: 'location' },
  archived: { title: 'Archived', icon: 'archive' },
};

interface FoldHeaderProps {
  fold: Fold;
  /**
   * Only the line of the archive sets it, once the archive has loaded. Undefined and 0 both give
   * the bare title; 3 gives "Archived (3)".
   */
  count?: number;
  isFolded: boolean;
  onToggle: (fold: Fold) => void;
}

function FoldHeader({ fold, count, isFolded, onToggle }: FoldHeaderProps) {
  const { title, icon } = FOLDS[fold];
  return (
    <ChannelSectionHeader
      title={count ? `${title} (${count})` : title}
      icon={icon}
      collapsed={isFolded}
      onToggle={() => onToggle(fold)}
    />
  );
}

interface ArchiveStateProps {
  state: 'loading' | 'failed' | 'none archived';
  section: ThreadSection;
  onRetry: () => void;
}

/**
 * Direct messages have no lines for an archive, so a section other than 'events' can be called
 * channels here.
 */
function ArchiveState({ state, section, onRetry }: ArchiveStateProps) {
  return (
    <Column center pad="md">
      {state === 'loading' ? (
        <Spinner label="Loading the archive" />
      ) : state === 'failed' ? (
        <TextButton label="The archive didn't load. Try again" size="body" onPress={onRetry} />
      ) : (
        <Text color="textQuiet">{`No archived ${section === 'events' ? 'groups' : 'channels'}`}</Text>
      )}
    </Column>
  );
}
