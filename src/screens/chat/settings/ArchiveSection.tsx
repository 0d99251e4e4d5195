import { useNavigation, type ParamListBase } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { ComponentProps } from 'react';

import { deleteThreadPermanent } from '@/api/chat/channels';
import { ARCHIVES_FOR_ALL_FROM } from '@/api/chat/threadLists';
import { archiveThread, unarchiveThread } from '@/api/chat/threadSettings';
import type { ChannelDetails, ThreadSection } from '@/api/chat/types';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import { askFirst } from '@/services/ask';

import type { ChannelChange } from './useChannelChange';

const LISTED_IN: Record<string, ThreadSection> = { dm: 'dms', channel: 'channels' };
/** Conversations about patients are neither archived nor deleted. */
const NEVER_PUT_AWAY = ['chart', 'chart_guardian'];

/** Archives or deletes the channel. Only whoever made it and managers see this section. */
export function ArchiveSection({ channel, change }: { channel: ChannelDetails; change: ChannelChange }) {
  const userId = useAuth().user?.chatUserId ?? '';
  const { userLevel } = useChatTab();
  const { id, type, createdBy, isArchived } = channel;
  const isOwn = createdBy !== null && createdBy === userId;
  if (NEVER_PUT_AWAY.includes(type) || !(isOwn || userLevel >= ARCHIVES_FOR_ALL_FROM)) return null;

  const section = LISTED_IN[type] ?? 'events';
  if (!isArchived) {
    return (
      <Action
        kind="caution"
        icon="archive-outline"
        label="Archive Group"
        message="This will hide the group from all members. You can unarchive it later from the Archived section."
        yes="Archive"
        work={() => archiveThread(userId, id, section)}
        fallback="Failed to archive."
        change={change}
      />
    );
  }
  return (
    <Column gap="sm">
      <Action
        kind="secondary"
        icon="arrow-undo-outline"
        label="Unarchive Group"
        message="This will restore the group for all members."
        yes="Unarchive"
        work={() => unarchiveThread(userId, id, section)}
        fallback="Failed to unarchive."
        change={change}
      />
      <Action
        kind="destructive"
        icon="trash-outline"
        label="Permanently Delete"
        message="This will permanently delete this group, all messages, and all member data. This cannot be undone."
        yes="Delete"
        work={() => deleteThreadPermanent(id, userId)}
        fallback="Failed to delete."
        change={change}
      />
    </Column>
  );
}

interface ActionProps extends Pick<ComponentProps<typeof Button>, 'kind' | 'icon' | 'label'> {
  /** What the dialog says before the work begins. Its title is the button's label. */
  message: string;
  yes: string;
  work: () => Promise<unknown>;
  fallback: string;
  change: ChannelChange;
}

/** A button that closes the conversation once its work is done. */
function Action({ kind, icon, label, message, yes, work, fallback, change }: ActionProps) {
  const navigation = useNavigation<NativeStackNavigationProp<ParamListBase>>();
  const leave = ifStillHere(navigation, navigation.popToTop);
  async function finish() {
    await work();
    leave();
  }
  return (
    <Button
      kind={kind}
      icon={icon}
      label={label}
      busy={change.isSaving}
      onPress={() =>
        askFirst(label, message, {
          yes,
          isDestructive: kind === 'destructive',
          then: () => change.apply(finish, fallback),
        })
      }
    />
  );
}
