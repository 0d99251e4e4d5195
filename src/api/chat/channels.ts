import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { allRows } from '@/services/data/allRows';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { openLocalFile } from '@/services/device/localFile';
import { uploadFile } from '@/services/pictures/uploadFile';
import { getDataClient } from '@/services/supabaseData';

import { notifyChannelAdded } from '../notifications/notices';

import { sectionOf } from './threadRows';
import type { ChannelDetails, ChannelVisibility, ChatThread, MemberRole } from './types';

const AVATARS = 'chat-avatars';
const MAX_AVATAR_BYTES = 5_242_880;
const AVATAR_ENDINGS: Record<string, string> = { 'image/png': 'png', 'image/webp': 'webp' };

/** Opens the conversation of the user and a colleague. Two people have only one. */
export async function findOrCreateDM(otherUserId: AccountId): Promise<{ threadId: string; isNew: boolean }> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient().rpc('find_or_create_dm', { p_other_user_id: otherUserId }).throwOnError(),
  );
  const found = data[0];
  if (!found?.thread_id) throw new Error('No result from find_or_create_dm');
  return { threadId: found.thread_id, isNew: found.is_new ?? false };
}

export interface NewChannel {
  /** A UUID made once by the form, so that a repeated request makes one channel. */
  id?: string;
  name: string;
  description?: string;
  visibilityType: ChannelVisibility;
  /** States by their legacy ids. */
  visibleRegions?: string[];
  /** Venues by their legacy ids. */
  visibleVenues?: string[];
  memberIds?: AccountId[];
  divisionVisibility?: string[];
}

export async function createChannel(channel: NewChannel): Promise<ChatThread> {
  const { id = randomUuid(), name, visibilityType } = channel;
  await getDataClient()
    .rpc('create_channel', {
      p_thread_id: id,
      p_name: name,
      p_description: channel.description,
      p_visibility_type: visibilityType,
      p_visible_regions: channel.visibleRegions ?? [],
      p_visible_venues: channel.visibleVenues ?? [],
      p_member_ids: channel.memberIds ?? [],
      p_division_visibility: channel.divisionVisibility,
    })
    .throwOnError();
  return newThread({ id, name, type: sectionOf('channel', visibilityType), channelType: visibilityType });
}

export function newThread(
  thread: Pick<ChatThread, 'id' | 'name' | 'type' | 'channelType'>,
  now = new Date(),
): ChatThread {
  return {
    ...thread,
    lastMessage: '',
    lastMessageAt: now.toISOString(),
    timestamp: 'just now',
    lastMessageTimestamp: now.getTime(),
    unreadCount: 0,
    isGroup: true,
    isStarred: false,
    isPinned: false,
    isArchived: false,
    memberCount: 1,
  };
}

/** Null when the user may not see the thread. */
export async function getChannelDetails(threadId: string): Promise<ChannelDetails | null> {
  const rows = await allRows((from, to) =>
    getDataClient().rpc('get_channel_details', { p_thread_id: threadId }).range(from, to).throwOnError(),
  );
  const channel = rows[0];
  if (!channel) return null;
  return {
    id: threadId,
    name: channel.name ?? '',
    description: channel.description || null,
    type: channel.type ?? 'channel',
    visibilityType: (channel.visibility_type ?? 'global') as ChannelVisibility,
    visibleRegions: channel.visible_regions ?? [],
    visibleVenues: channel.visible_venues ?? [],
    divisionVisibility: channel.division_visibility,
    createdBy: channel.created_by,
    createdAt: channel.created_at ?? '',
    icon: channel.icon,
    isArchived: channel.is_archived ?? false,
    members: rows.map((member) => ({
      id: member.member_id ?? '',
      displayName: member.member_display_name || 'Unknown',
      avatarUrl: member.member_avatar_url,
      role: (member.member_role ?? 'member') as MemberRole,
      joinedAt: member.member_joined_at ?? '',
      userRole: member.member_user_role ?? undefined,
      homeStateId: member.member_home_state_id ?? undefined,
    })),
  };
}

export interface ChannelChanges {
  name?: string;
  description?: string;
  visibilityType?: ChannelVisibility;
  visibleRegions?: string[];
  visibleVenues?: string[];
  divisionVisibility?: string[];
}

/** What isn't given stays as it is. */
export async function updateChannel(threadId: string, changes: ChannelChanges): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('update_channel', {
        p_thread_id: threadId,
        p_name: changes.name,
        p_description: changes.description,
        p_visibility_type: changes.visibilityType,
        p_visible_regions: changes.visibleRegions,
        p_visible_venues: changes.visibleVenues,
        p_division_visibility: changes.divisionVisibility,
      })
      .throwOnError(),
  );
}

/** `icon` is an icon's name, a picture's address, or null for none. */
export async function updateThreadIcon(threadId: string, icon: string | null): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('update_channel', { p_thread_id: threadId, p_icon: icon ?? '' })
      .throwOnError(),
  );
}

/** Gives the picture's public address, which can then become the thread's icon. */
export async function uploadChatAvatar(
  threadId: string,
  uri: string,
  mimeType = 'image/jpeg',
): Promise<string> {
  const { size } = await openLocalFile(uri);
  if (size !== null && size > MAX_AVATAR_BYTES) {
    throw new Error('Image too large. Maximum avatar size is 5 MB.');
  }
  const path = `${threadId}/${Date.now()}.${AVATAR_ENDINGS[mimeType] ?? 'jpg'}`;
  await uploadFile({ bucket: AVATARS, path, uri, mimeType }).catch((error) => {
    throw new Error(`Avatar upload failed: ${messageOf(error)}`);
  });
  return getDataClient().storage.from(AVATARS).getPublicUrl(path).data.publicUrl;
}

/** With a notice, the new members are told who has added them. */
export async function addChannelMembers(
  threadId: string,
  memberIds: AccountId[],
  notice?: { actorId: AccountId; actorName?: string; channelName: string },
): Promise<void> {
  const addition = { p_thread_id: threadId, p_member_ids: memberIds };
  await sendAgainIfLost(() => getDataClient().rpc('add_channel_members', addition).throwOnError());
  if (!notice?.actorId || !notice.channelName) return;
  const { actorId, actorName = 'Someone', channelName } = notice;
  void notifyChannelAdded({ recipientIds: memberIds, actorId, actorName, channelId: threadId, channelName });
}

/** With their own id, users leave the channel. */
export async function removeChannelMember(threadId: string, userId: AccountId): Promise<void> {
  const member = { p_thread_id: threadId, p_user_id: userId };
  await sendAgainIfLost(() => getDataClient().rpc('remove_channel_member', member).throwOnError());
}

export async function updateMemberRole(
  threadId: string,
  targetUserId: AccountId,
  newRole: MemberRole,
  actorId: AccountId,
): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('update_member_role', {
        p_thread_id: threadId,
        p_target_user_id: targetUserId,
        p_new_role: newRole,
        p_actor_id: actorId,
      })
      .throwOnError(),
  );
}

/** Deletes a thread for everybody, with all its messages. It must be archived first. */
export async function deleteThreadPermanent(threadId: string, userId: AccountId): Promise<void> {
  const thread = { p_thread_id: threadId, p_user_id: userId };
  await sendAgainIfLost(() => getDataClient().rpc('delete_thread_permanent', thread).throwOnError());
}
