import { useNavigation, type ParamListBase } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';

import { deleteThreadPermanent } from '../../../api/chat/channels';
import { ARCHIVES_FOR_ALL_FROM } from '../../../api/chat/threadLists';
import { archiveThread, unarchiveThread } from '../../../api/chat/threadSettings';
import type { ChannelDetails, ThreadSection } from '../../../api/chat/types';
import { Column } from '../../../components/basics/Box';
import { Button } from '../../../components/basics/Button';
import { useChatTab } from '../../../contexts/chat/ChatTabProvider';
import { useAuth } from '../../../contexts/session/AuthProvider';
import { ask, type ChannelChange } from './useChannelChange';

const LISTED_IN: Record<string, ThreadSection> = { dm: 'dms', channel: 'channels' };
/** What is said about a patient stays. */
const NEVER_PUT_AWAY = ['chart', 'chart_guardian'];

/** For whoever made the channel, and for managers. */
export function ArchiveSection({ channel, change }: { channel: ChannelDetails; change: ChannelChange }) {
  const navigation = useNavigation<NativeStackNavigationProp<ParamListBase>>();
  const userId = useAuth().user?.chatUserId ?? '';
  const { userLevel } = useChatTab();
  const { id, type, createdBy, isArchived } = channel;
  const isOwn = createdBy !== null && createdBy === userId;
  if (NEVER_PUT_AWAY.includes(type) || !(isOwn || userLevel >= ARCHIVES_FOR_ALL_FROM)) return null;

  const section = LISTED_IN[type] ?? 'events';
  function finish(work: () => Promise<unknown>, fallback: string) {
    void change.apply(async () => {
      await work();
      navigation.popToTop();
    }, fallback);
  }

  if (!isArchived) {
    return (
      <Button
        kind="caution"
        icon="archive-outline"
        label="Archive Group"
        busy={change.isSaving}
        onPress={() =>
          ask(
            {
              title: 'Archive Group',
              message:
                'This will hide the group from all members. You can unarchive it later from the Archived section.',
              yes: 'Archive',
            },
            () => finish(() => archiveThread(userId, id, section), 'Failed to archive.'),
          )
        }
      />
    );
  }
  return (
    <Column gap="sm">
      <Button
        kind="secondary"
        icon="arrow-undo-outline"
        label="Unarchive Group"
        busy={change.isSaving}
        onPress={() =>
          ask(
            {
              title: 'Unarchive Group',
              message: 'This will restore the group for all members.',
              yes: 'Unarchive',
            },
            () => finish(() => unarchiveThread(userId, id, section), 'Failed to unarchive.'),
          )
        }
      />
      <Button
        kind="destructive"
        icon="trash-outline"
        label="Permanently Delete"
        busy={change.isSaving}
        onPress={() =>
          ask(
            {
              title: 'Permanently Delete',
              message:
                'This will permanently delete this group, all messages, and all member data. This cannot be undone.',
              yes: 'Delete',
              isDestructive: true,
            },
            () => finish(() => deleteThreadPermanent(id, userId), 'Failed to delete.'),
          )
        }
      />
    </Column>
  );
}
