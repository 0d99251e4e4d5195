import type { Database } from '@sentrova/api';

import type { AccountId } from '@/lib/ids';
import { SUPABASE_URL } from '@/services/config';
import { sendAgainIfLost, throwUnlessKnown } from '@/services/unsent/lostAnswer';
import { changed, type PagedRead, type Read } from '@/services/data/reads';
import type { LocalMedia } from '@/services/pictures/media';
import { preparePicture } from '@/services/pictures/preparePicture';
import { uploadFile } from '@/services/pictures/uploadFile';
import { getDataClient } from '@/services/supabaseData';

import { notifyFeedActivity, notifyModeratorsOfNewPost } from '../notifications/notices';

export interface FeedPost {
  id: string;
  authorId: AccountId;
  authorName: string;
  authorRole: string | null;
  authorAvatar: string | null;
  imageUrl: string;
  caption: string | null;
  status: 'pending' | 'approved' | 'rejected' | 'deleted';
  /** Why a moderator rejected the post. Its author reads this. */
  rejectionReason: string | null;
  visibility: 'public' | 'connections';
  eventId: string | null;
  eventName: string | null;
  locationName: string | null;
  locationLat: number | null;
  locationLng: number | null;
  createdAt: string;
  likeCount: number;
  commentCount: number;
  isLikedByUser: boolean;
  /** Rises with its author's changes, reports and decisions. */
  revision: number;
  /** Why colleagues want the post gone. Only the review queue shows this. */
  reports: { reason: 'inappropriate' | 'removal_request'; details: string | null }[];
}

/** A refusal that stays the same, however often the request is sent. */
export class PostRefusal extends Error {}

/** The lowest level that sees the feed. It is for the staff, not for clients. */
export const READER_LEVEL = 2;
export const MODERATOR_LEVEL = 6;
const PAGE_SIZE = 20;
const TEAM = 'Halvoric Team';
const BUCKET = 'feed-images';

type Row = Database['public']['Functions']['feed_page']['Returns'][number];

const toPost = (row: Row): FeedPost => ({
  id: row.id,
  authorId: row.author_id as AccountId,
  authorName: row.author_name || TEAM,
  authorRole: row.author_role,
  authorAvatar: row.author_avatar,
  imageUrl: row.image_url,
  caption: row.caption,
  status: row.status as FeedPost['status'],
  rejectionReason: row.rejection_reason,
  visibility: row.visibility as FeedPost['visibility'],
  eventId: row.event_id,
  eventName: row.event_name,
  locationName: row.location_name,
  locationLat: row.location_lat,
  locationLng: row.location_lng,
  createdAt: row.created_at,
  likeCount: row.like_count,
  commentCount: row.comment_count,
  isLikedByUser: row.is_liked,
  revision: row.revision,
  reports: (row.reports ?? []) as FeedPost['reports'],
});

async function fetchPage(list: 'feed' | 'mine' | 'review'): Promise<FeedPost[]> {
  const { data } = await getDataClient()
    .rpc('feed_page', { p_list: list, p_limit: PAGE_SIZE })
    .throwOnError();
  return data.map(toPost);
}

const FOLLOWS = [{ table: 'feed_posts' }];

/** The newest posts that a moderator has approved. */
export const feedPosts: Read<FeedPost[]> = {
  name: ['feed', 'posts'],
  load: fetchFeedPosts,
  follows: [...FOLLOWS, { table: 'feed_withdrawals' }],
  isKept: true,
};
export function fetchFeedPosts(): Promise<FeedPost[]> {
  return fetchPage('feed');
}

/** The user's own posts that wait for a moderator or were rejected. */
export const myPosts: Read<FeedPost[]> = {
  name: ['feed', 'mine'],
  load: fetchMyPosts,
  follows: FOLLOWS,
  isKept: true,
};
export function fetchMyPosts(): Promise<FeedPost[]> {
  return fetchPage('mine');
}

/** The posts that wait for a moderator, the oldest first: new ones, and those that somebody wants gone. */
export const pendingPosts: Read<FeedPost[]> = {
  name: ['feed', 'review'],
  load: fetchPendingPosts,
  follows: [...FOLLOWS, { table: 'feed_reports' }],
};
export function fetchPendingPosts(): Promise<FeedPost[]> {
  return fetchPage('review');
}

export const pendingPostCount: Read<number> = {
  name: ['feed', 'count'],
  load: fetchPendingPostCount,
  follows: [...FOLLOWS, { table: 'feed_reports' }],
};
export async function fetchPendingPostCount(): Promise<number> {
  return (await getDataClient().rpc('feed_review_count').throwOnError()).data;
}

/** Where a post's photo lies in its private bucket. */
export const photoOf = ({ imageUrl }: Pick<FeedPost, 'imageUrl'>) => ({
  bucket: BUCKET,
  path: imageUrl.split(`/${BUCKET}/`)[1] ?? '',
});

/** Uploads a photo and returns the address that its post must store. */
export async function uploadFeedImage(userId: AccountId, photo: LocalMedia, id: string): Promise<string> {
  const { uri, mimeType } = await preparePicture(photo);
  const path = `${userId}/${id}.${mimeType === 'image/png' ? 'png' : 'jpg'}`;
  await uploadFile({ bucket: BUCKET, path, uri, mimeType, cacheSeconds: 604_800 });
  return `${SUPABASE_URL}/storage/v1/object/public/${BUCKET}/${path}`;
}

export interface NewPost extends Pick<FeedPost, 'imageUrl' | 'visibility'> {
  authorId: AccountId;
  authorName?: string;
  caption?: string;
  eventId?: string;
  locationName?: string;
  locationLat?: number | null;
  locationLng?: number | null;
}

/** A post that is sent again with the same id is stored once. */
export async function createFeedPost(post: NewPost, id: string): Promise<void> {
  const caption = post.caption?.trim() || undefined;
  const { error } = await getDataClient()
    .from('feed_posts')
    .insert({
      id,
      author_id: post.authorId,
      image_url: post.imageUrl,
      caption: caption ?? null,
      event_id: post.eventId || null,
      location_name: post.locationName || null,
      location_lat: post.locationLat ?? null,
      location_lng: post.locationLng ?? null,
      visibility: post.visibility,
    });
  // The event has been deleted meanwhile.
  if (error?.code === '23503' && post.eventId) return createFeedPost({ ...post, eventId: undefined }, id);
  changed('feed');
  // If an earlier try has arrived without an answer, the moderators haven't been notified yet.
  throwUnlessKnown(error);
  void notifyModeratorsOfNewPost({
    authorId: post.authorId,
    authorName: post.authorName || 'A team member',
    postId: id,
    postCaption: caption,
  });
}

/** Approves or rejects a post, but only in the version that the moderator has seen. */
export async function moderatePost(
  moderatorId: AccountId,
  post: FeedPost,
  action: 'approve' | 'reject',
  reason?: string,
): Promise<void> {
  const rejectionReason = action === 'reject' ? reason || 'Post did not meet guidelines.' : null;
  const decision = {
    status: action === 'approve' ? 'approved' : 'rejected',
    rejection_reason: rejectionReason,
  } as const;
  const posts = () => getDataClient().from('feed_posts');
  const isDecided = await sendAgainIfLost(async (isAgain) => {
    const { data } = await posts()
      .update(decision)
      .eq('id', post.id)
      .eq('status', post.status)
      .eq('revision', post.revision)
      .select('id')
      .throwOnError();
    if (data.length > 0 || !isAgain) return data.length > 0;
    // If the post now is as decided, the first try has arrived.
    const { data: now } = await posts()
      .select('status, rejection_reason')
      .eq('id', post.id)
      .maybeSingle()
      .throwOnError();
    return now?.status === decision.status && now.rejection_reason === rejectionReason;
  });
  changed('feed');
  if (!isDecided) {
    throw new PostRefusal(
      'This post has changed, or somebody else has already reviewed it. Look at it again.',
    );
  }
  // A reported post that stays in the feed needs no notice: its author knows that it was approved.
  if (action === 'approve' && post.status === 'approved') return;
  void notifyFeedActivity({
    recipientId: post.authorId,
    actorId: moderatorId,
    actorName: TEAM,
    type: action === 'approve' ? 'approved' : 'rejected',
    postId: post.id,
    rejectionReason: rejectionReason ?? undefined,
  });
}

export async function likeFeedPost(userId: AccountId, post: FeedPost, actorName = 'Someone'): Promise<void> {
  const like = { post_id: post.id, user_id: userId };
  const isNew = await sendAgainIfLost(async (isAgain) => {
    const { data } = await getDataClient()
      .from('feed_likes')
      .upsert(like, { onConflict: 'post_id,user_id', ignoreDuplicates: true })
      .select('post_id')
      .throwOnError();
    // After a lost answer the like is there already, but the post's author hasn't been notified yet.
    return data.length > 0 || isAgain;
  });
  if (!isNew) return;
  void notifyFeedActivity({
    recipientId: post.authorId,
    actorId: userId,
    actorName,
    type: 'like',
    postId: post.id,
    postCaption: post.caption ?? undefined,
  });
}

export async function unlikeFeedPost(userId: AccountId, postId: string): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient().from('feed_likes').delete().eq('post_id', postId).eq('user_id', userId).throwOnError(),
  );
}

export interface FeedComment {
  id: string;
  postId: string;
  authorId: string;
  authorName: string;
  authorAvatar: string | null;
  text: string;
  createdAt: string;
}

const COMMENT =
  'id, post_id, author_id, text, created_at, author:chat_users!feed_comments_author_id_fkey(display_name, avatar_url)';

/** A post's comments, the oldest first. */
export const comments = (postId: string): PagedRead<FeedComment> => ({
  name: ['feed', 'comments', postId],
  async loadPage(cursor) {
    const rows = await fetchComments(postId, PAGE_SIZE, cursor);
    const last = rows.at(-1);
    return { rows, next: rows.length === PAGE_SIZE && last ? `${last.createdAt}|${last.id}` : null };
  },
});

export async function fetchComments(
  postId: string,
  limit = PAGE_SIZE,
  cursor: string | null = null,
): Promise<FeedComment[]> {
  const [time, id] = cursor?.split('|') ?? [];
  const page = getDataClient()
    .from('feed_comments')
    .select(COMMENT)
    .eq('post_id', postId)
    .eq('is_deleted', false)
    .order('created_at')
    .order('id')
    .limit(limit);
  const { data } = await (
    time ? page.or(`created_at.gt."${time}",and(created_at.eq."${time}",id.gt.${id})`) : page
  ).throwOnError();
  return data.map((row) => ({
    id: row.id,
    postId: row.post_id,
    authorId: row.author_id,
    authorName: row.author?.display_name || 'User',
    authorAvatar: row.author?.avatar_url ?? null,
    text: row.text,
    createdAt: row.created_at,
  }));
}

/** A comment that is sent again with the same id is stored once. */
export async function addComment(
  userId: AccountId,
  post: FeedPost,
  text: string,
  id: string,
  actorName = 'Someone',
): Promise<void> {
  const { error } = await getDataClient()
    .from('feed_comments')
    .insert({ id, post_id: post.id, author_id: userId, text: text.trim() });
  throwUnlessKnown(error);
  changed('feed');
  void notifyFeedActivity({
    recipientId: post.authorId,
    actorId: userId,
    actorName,
    type: 'comment',
    postId: post.id,
    commentText: text.trim(),
  });
}

export async function reportPost(
  reporterId: AccountId,
  postId: string,
  reason: 'inappropriate' | 'removal_request' = 'inappropriate',
  details?: string,
): Promise<void> {
  await sendAgainIfLost(async (isAgain) => {
    const { error } = await getDataClient()
      .from('feed_reports')
      .insert({ post_id: postId, reporter_id: reporterId, reason, details: details?.trim() || null });
    if (error?.code !== '23505') {
      if (error) throw error;
    } else if (!isAgain) throw new PostRefusal('You have already reported this post.');
  });
}

type Tags = Pick<FeedPost, 'caption' | 'eventId' | 'locationName' | 'locationLat' | 'locationLng'>;

/**
 * Changes a post. Its caption and tags must all be given, also those that stay the same. A new caption goes back to review.
 */
export async function editOwnPost(
  postId: string,
  tags: Partial<Tags>,
  isCaptionChanged: boolean,
): Promise<void> {
  await getDataClient()
    .rpc('edit_own_post', {
      p_post_id: postId,
      p_caption: tags.caption ?? (null as never),
      p_event_id: tags.eventId ?? (null as never),
      p_location_name: tags.locationName ?? (null as never),
      p_location_lat: tags.locationLat ?? (null as never),
      p_location_lng: tags.locationLng ?? (null as never),
      p_caption_changed: isCaptionChanged,
    })
    .throwOnError();
  changed('feed');
}

export async function deleteOwnPost(postId: string): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient().from('feed_posts').update({ status: 'deleted' }).eq('id', postId).throwOnError(),
  );
  changed('feed');
}
