import type { AccountId, LegacyUserId } from '@/lib/ids';

export type ThreadSection = 'dms' | 'channels' | 'events';

/** A conversation as the signed-in user lists it. */
export interface ChatThread {
  id: string;
  /** In a direct message the other person's name. */
  name: string;
  lastMessage: string;
  /** ISO instant. */
  lastMessageAt: string;
  /** `lastMessageAt` as relative text. */
  timestamp: string;
  /** `lastMessageAt` in epoch milliseconds. */
  lastMessageTimestamp: number;
  unreadCount: number;
  isGroup: boolean;
  avatarUrl?: string;
  lastSenderName?: string;
  lastSenderAvatarUrl?: string;
  /** The section that lists the conversation. Groups are listed in "events". */
  type: ThreadSection;
  eventId?: string;
  /** The chart's legacy id or its hosted one. */
  chartId?: string;
  /**
   * Whether a minor's guardian takes part, who reads this on their phone. A chart's other conversations are the care team's.
   */
  isWithGuardian?: boolean;
  channelType?: string;
  /** An icon's name or a picture's address. */
  icon?: string;
  isStarred: boolean;
  isPinned: boolean;
  pinOrder?: number;
  /**
   * Whether the user has archived the conversation for themself. In the list of archived threads, it is archived for
   * everybody.
   */
  isArchived: boolean;
  memberCount: number;
  /** When the other person in a direct message was last active. */
  lastSeenAt?: string;
  /** The other person in a direct message doesn't work here any more. */
  hasLeft?: boolean;
  createdBy?: AccountId;
  eventEndDate?: string;
  projectId?: string;
  projectName?: string;
  projectVenue?: string;
  projectStatus?: string;
  projectStateAbbr?: string;
  projectNumber?: number;
  chartPatientInitials?: string;
  chartPatientAge?: number;
  chartPatientSex?: string;
  chartChiefComplaint?: string;
  chartEventName?: string;
  chartDischarged?: boolean;
}

/** What a care team's conversation shows of its patient. */
export interface ChartThreadInfo {
  chartId: string;
  hostedId: string;
  patientInitials: string;
  patientAge: number | null;
  patientSex: string;
  chiefComplaint: string;
  eventName: string | null;
  discharged: boolean;
  isDeleted: boolean;
}

export type NotificationPref = 'default' | 'all' | 'muted_8h';

export interface ThreadNotificationSettings {
  pref: NotificationPref;
  mutedUntil: string | null;
  starred: boolean;
}

export interface ThreadMeta {
  description: string | null;
  createdAt: string;
}

/** How far a message has got on its way from this phone to the server. */
export type LocalDeliveryStatus = 'synced' | 'sending' | 'queued' | 'failed';

export interface MessageReaction {
  emoji: string;
  userIds: AccountId[];
}

export interface MessageQuote {
  id: string;
  text: string;
  senderName: string;
}

export interface ChatMessage {
  /** A phone makes the id of what it writes, so it stays the same before and after the server has the message. */
  id: string;
  threadId: string;
  /** Empty when the system wrote it, or a patient's guardian by text. */
  senderId: AccountId;
  senderName: string;
  senderRole: string | null;
  senderAvatarUrl: string | null;
  senderLastSeenAt: string | null;
  text: string;
  createdDate: string;
  reactions: MessageReaction[];
  isEdited: boolean;
  isSystem: boolean;
  isDeleted: boolean;
  /** Kept on the phone only. */
  savedByUserIds: AccountId[];
  readByUserIds: AccountId[];
  editHistory: { previousText: string; editedAt: string }[];
  attachments: ChatAttachment[];
  replyTo: MessageQuote | null;
  replyCount: number;
  /** Set on the phone only. */
  localDeliveryStatus?: LocalDeliveryStatus;
}

export interface ChatAttachment {
  id: string;
  /** Names the stored file for good. To show it, ask `getAttachmentLink` for an address that opens. */
  url: string;
  mimeType: string;
  fileName: string;
  /** In bytes. */
  fileSize: number | null;
}

/** A local file that is yet to be uploaded to a message. */
export interface PendingAttachment {
  /** A UUID made once when the file is picked, so that a repeated upload gives one attachment. */
  id: string;
  uri: string;
  name: string;
  mimeType: string;
  size?: number;
}

/** What decides who is told about a message. */
export interface SendOptions {
  replyToId?: string;
  notifyModerators?: boolean;
  mentionedUserIds?: AccountId[];
  hasChannelMention?: boolean;
}

export interface PinnedMessage {
  pinId: string;
  messageId: string;
  messageText: string;
  senderName: string;
  pinnedByName: string;
  pinnedAt: string;
  messageCreatedAt: string;
}

/** A message that waits on the phone until the server has it. */
export interface SendMessagePayload extends SendOptions {
  /** Also the stored message's id. */
  localMessageId: string;
  text: string;
  attachments: PendingAttachment[];
}

export interface ToggleReactionPayload {
  messageId: string;
  emoji: string;
  /** Who had reacted with this emoji before the tap. If the user is among them, the tap takes their reaction back. */
  currentUserIds: AccountId[];
  messageAuthorId: AccountId;
  reactorName: string;
}

/** A file that is still missing from a message which the server has. */
export interface UploadPayload {
  messageId: string;
  file: PendingAttachment;
}

export type OutboxStatus = 'pending' | 'processing' | 'failed' | 'permanently_failed';

interface OutboxEntry {
  id: string;
  threadId: string;
  messageId?: string;
  status: OutboxStatus;
  retryCount: number;
  /** Times are epoch milliseconds. */
  nextAttemptAt: number;
  createdAt: number;
  updatedAt: number;
}

export type OutboxOperation = OutboxEntry &
  (
    | { opType: 'send_message'; payload: SendMessagePayload }
    | { opType: 'toggle_reaction'; payload: ToggleReactionPayload }
    | { opType: 'upload_file'; payload: UploadPayload }
  );

/** A colleague as search lists show them. */
export interface ChatUserSummary {
  id: AccountId;
  /** Empty for somebody without a legacy id, and where a list doesn't load it. */
  bubbleUserId: LegacyUserId;
  displayName: string;
  avatarUrl?: string;
  userLevel: number;
  /** Why a text message wouldn't reach this colleague. Set only where texts are to be sent. */
  unreached?: 'no phone' | 'texts off';
  /** The role, the phone and the email tell people with the same name apart. Not every search returns them. */
  role?: string;
  phone?: string;
  email?: string;
}

export type ChannelVisibility = 'global' | 'regional' | 'venue' | 'emergency' | 'private';
export type MemberRole = 'admin' | 'member';

export interface ChannelMember {
  id: AccountId;
  displayName: string;
  avatarUrl: string | null;
  role: MemberRole;
  joinedAt: string;
  /** The member's role in the firm. */
  userRole?: string;
  homeStateId?: string;
}

export interface ChannelDetails {
  id: string;
  name: string;
  description: string | null;
  type: string;
  visibilityType: ChannelVisibility;
  visibleRegions: string[];
  visibleVenues: string[];
  /** Null when every division sees it. */
  divisionVisibility: string[] | null;
  createdBy: AccountId | null;
  createdAt: string;
  members: ChannelMember[];
  icon: string | null;
  isArchived: boolean;
}

/** "all_staff" follows the event's staff, "custom_ops" is chosen by hand. */
export type EventChatMode = 'all_staff' | 'custom_ops';

export interface EventChatSummary {
  threadId: string;
  name: string;
  chatMode: EventChatMode;
  memberCount: number;
  lastMessageText: string;
  lastMessageAt: string | null;
}

export interface EventChatSyncResult {
  syncedThreads: number;
  membersAdded: number;
  membersRemoved: number;
}
