import type { AccountId } from '../lib/ids';
import { sendInTurn } from '../services/unsent/lostAnswer';
import { changed, type Read } from '../services/data/reads';
import { getDataClient } from '../services/supabaseData';

export type AdminGroupRole = 'admin' | 'moderator' | 'member';

/** What a team takes part in. */
export interface AdminGroupFlags {
  /** Its members get the texts of its channel. */
  smsActive: boolean;
  callsActive: boolean;
  briefingActive: boolean;
  escalationActive: boolean;
}

/** A team of the office. */
export interface AdminGroup extends AdminGroupFlags {
  id: string;
  bubbleGroupId: string | null;
  name: string;
  /** Also the tag of its texting channel. */
  slug: string;
  description: string | null;
  googleChatSpaceId: string | null;
  /** Only in the list of all groups. */
  memberCount?: number;
}

export interface AdminGroupMember {
  userId: AccountId;
  role: AdminGroupRole;
  displayName: string;
  avatarUrl: string | null;
  email: string | null;
  createdAt: string;
}

/** One team of the signed-in user. */
export interface AdminGroupMembership extends AdminGroupFlags {
  groupId: string;
  groupName: string;
  slug: string;
  role: AdminGroupRole;
}

const TOPIC = 'adminGroups';

export const groupMemberships = (userId: AccountId): Read<AdminGroupMembership[]> => ({
  name: [TOPIC, 'of', userId],
  load: () => fetchUserGroupMemberships(userId),
  follows: [{ table: 'access_changes' }],
  isKept: true,
});

export const adminGroups: Read<AdminGroup[]> = { name: [TOPIC], load: fetchAllGroups };

export const adminGroupMembers = (groupId: string): Read<AdminGroupMember[]> => ({
  name: [TOPIC, 'members', groupId],
  load: () => fetchGroupMembers(groupId),
});

export async function fetchUserGroupMemberships(userId: AccountId): Promise<AdminGroupMembership[]> {
  const { data } = await getDataClient()
    .from('admin_group_members')
    .select(
      'role, group:admin_groups!inner (id, name, slug, sms_active, calls_active, briefing_active, escalation_active)',
    )
    .eq('user_id', userId)
    .throwOnError();
  return data.map(({ role, group }) => ({
    groupId: group.id,
    groupName: group.name,
    slug: group.slug,
    ...toFlags(group),
    role: role as AdminGroupRole,
  }));
}

export async function fetchAllGroups(): Promise<AdminGroup[]> {
  const { data } = await getDataClient()
    .from('admin_groups')
    .select('*, members:admin_group_members (count)')
    .order('name')
    .throwOnError();
  return data.map((row) => ({ ...toGroup(row), memberCount: row.members[0]?.count ?? 0 }));
}

export async function fetchGroupMembers(groupId: string): Promise<AdminGroupMember[]> {
  const { data } = await getDataClient()
    .from('admin_group_members')
    .select('user_id, role, created_at, person:chat_users!inner (display_name, avatar_url, email)')
    .eq('group_id', groupId)
    .order('role')
    .throwOnError();
  return data.map(({ user_id, role, created_at, person }) => ({
    userId: user_id,
    role: role as AdminGroupRole,
    displayName: person.display_name || 'Unknown',
    avatarUrl: person.avatar_url,
    email: person.email,
    createdAt: created_at,
  }));
}

/** Somebody who is already a member gets the new role. */
export async function addGroupMember(
  groupId: string,
  userId: AccountId,
  role: AdminGroupRole,
): Promise<void> {
  await sendInTurn(`group ${groupId} ${userId}`, () =>
    getDataClient()
      .from('admin_group_members')
      .upsert({ group_id: groupId, user_id: userId, role }, { onConflict: 'group_id,user_id' })
      .throwOnError(),
  );
  changed(TOPIC);
}

export async function removeGroupMember(groupId: string, userId: AccountId): Promise<void> {
  await sendInTurn(`group ${groupId} ${userId}`, () =>
    getDataClient()
      .from('admin_group_members')
      .delete()
      .match({ group_id: groupId, user_id: userId })
      .throwOnError(),
  );
  changed(TOPIC);
}

export async function updateMemberRole(
  groupId: string,
  userId: AccountId,
  role: AdminGroupRole,
): Promise<void> {
  await sendInTurn(`group ${groupId} ${userId}`, () =>
    getDataClient()
      .from('admin_group_members')
      .update({ role })
      .match({ group_id: groupId, user_id: userId })
      .throwOnError(),
  );
  changed(TOPIC);
}

interface NewAdminGroup extends Partial<AdminGroupFlags> {
  name: string;
  slug: string;
  description?: string;
}

export async function createAdminGroup({
  name,
  slug,
  description,
  ...flags
}: NewAdminGroup): Promise<AdminGroup> {
  const { data } = await getDataClient()
    .from('admin_groups')
    .insert({ name, slug, description: description ?? null, ...toColumns(flags) })
    .select()
    .single()
    .throwOnError();
  changed(TOPIC);
  return toGroup(data);
}

export async function updateAdminGroup(
  groupId: string,
  { name, description, slug }: Partial<Pick<AdminGroup, 'name' | 'description' | 'slug'>>,
): Promise<void> {
  await sendInTurn(`group ${groupId}`, () =>
    getDataClient().from('admin_groups').update({ name, description, slug }).eq('id', groupId).throwOnError(),
  );
  changed(TOPIC);
}

export async function updateGroupFlags(groupId: string, flags: Partial<AdminGroupFlags>): Promise<void> {
  await sendInTurn(`group ${groupId}`, () =>
    getDataClient().from('admin_groups').update(toColumns(flags)).eq('id', groupId).throwOnError(),
  );
  changed(TOPIC);
}

/** Also ends all memberships of the group. */
export async function deleteAdminGroup(groupId: string): Promise<void> {
  await getDataClient().from('admin_groups').delete().eq('id', groupId).throwOnError();
  changed(TOPIC);
}

interface FlagColumns {
  sms_active: boolean;
  calls_active: boolean;
  briefing_active: boolean;
  escalation_active: boolean;
}

const toFlags = (row: FlagColumns): AdminGroupFlags => ({
  smsActive: row.sms_active,
  callsActive: row.calls_active,
  briefingActive: row.briefing_active,
  escalationActive: row.escalation_active,
});

/** A flag that isn't given stays as it is, and is off in a new group. */
const toColumns = (flags: Partial<AdminGroupFlags>): Partial<FlagColumns> => ({
  sms_active: flags.smsActive,
  calls_active: flags.callsActive,
  briefing_active: flags.briefingActive,
  escalation_active: flags.escalationActive,
});

interface GroupRow extends FlagColumns {
  id: string;
  bubble_group_id: string | null;
  name: string;
  slug: string;
  description: string | null;
  google_chat_space_id: string | null;
}

const toGroup = (row: GroupRow): AdminGroup => ({
  id: row.id,
  bubbleGroupId: row.bubble_group_id,
  name: row.name,
  slug: row.slug,
  description: row.description,
  ...toFlags(row),
  googleChatSpaceId: row.google_chat_space_id,
});
