/*
 * Lists the user's groups by kind, one row each, with a few unread conversations as a preview. The
 * shown threads are narrowed to type "events" and then sorted into kinds, and kinds without a
 * group are left out. If the archive holds groups too, a button opens the same section without a
 * group type.
 */
import { GROUP_KINDS, kindOf, latestFirst, unreadThreads } from '@/api/chat/threadLists';
import { Button } from '@/components/basics/Button';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';

import { KINDS, SECTIONS } from '../lists/sections';
import { useArchive } from '../lists/useArchive';
import { useSectionHeader } from '../lists/useSectionHeader';
import { useShownThreads } from '../lists/useShownThreads';
import type { ChatTabRoutes } from '../routes';

import { SubtypeRow } from './SubtypeRow';

/**
 * The row counts the rest itself: with 5 unread groups it gets 3 previews and adds "+2 more".
 */
const MAX_PREVIEWS = 3;

/** The user's groups by kind, with what is new in each. */
export function GroupsHubScreen({ navigation }: ScreenProps<ChatTabRoutes, 'GroupsHub'>) {
  useSectionHeader('events');
  const loaded = useShownThreads();
  const { data } = loaded;
  const groups = data?.filter(({ type }) => type === 'events');
  // Turns true once the threads have arrived, even if no group is among them, so somebody with
  // nothing but archived groups can still get the button.
  const archive = useArchive(groups !== undefined);
  // The archive isn't limited to groups, hence the check of the type. Until it has loaded this is
  // undefined, and the button stays hidden.
  const hasArchive = archive.threads?.some(({ type }) => type === 'events');
  // Returning an empty array drops the kind. The unread threads are kept as a list, as the row
  // needs both their number and the latest of them.
  const kinds = GROUP_KINDS.flatMap((kind) => {
    const members = groups?.filter((thread) => kindOf(thread) === kind) ?? [];
    return members.length > 0 ? [{ kind, total: members.length, unread: unreadThreads(members) }] : [];
  });

  return (
    <Screen {...loaded}>
      {!groups && <NotLoaded {...loaded} />}
      {groups?.length === 0 && <EmptyState {...SECTIONS.events.empty} />}
      {kinds.length > 0 && (
        <RowGroup>
          {kinds.map(({ kind, total, unread }) => (
            <SubtypeRow
              key={kind}
              icon={KINDS[kind].icon}
              label={KINDS[kind].title}
              total={total}
              unread={unread.length}
              unreadPreviews={latestFirst(unread).slice(0, MAX_PREVIEWS)}
              onPress={() => navigation.navigate('ChatSection', { section: 'events', groupType: kind })}
            />
          ))}
        </RowGroup>
      )}
      {hasArchive && (
        <Button
          kind="secondary"
          icon="archive-outline"
          label="Archived groups"
          onPress={() => navigation.navigate('ChatSection', { section: 'events' })}
        />
      )}
    </Screen>
  );
}
