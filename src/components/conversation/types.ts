import type {
  ChatMessage,
  MessageQuote,
  NotificationPref,
  PendingAttachment,
  SendOptions,
} from '@/api/chat/types';
import type { AccountId } from '@/lib/ids';

export interface ThreadParticipant {
  userId: AccountId;
  name: string;
  role?: string | null;
  avatarUrl?: string | null;
  /** An IANA zone. */
  timezone?: string | null;
  lastSeenAt?: string | null;
}

/** The message that is being answered. */
export type ReplyTarget = MessageQuote;

/** A field that doesn't apply is left out. */
export interface MessageSendOptions extends SendOptions {
  attachments?: PendingAttachment[];
}

export interface MessageBubbleProps {
  message: ChatMessage;
  isOwnMessage: boolean;
  currentUserId: AccountId;
  /** "dm" draws speech bubbles, everything else rows with a picture of the sender. */
  threadType?: string;
  /** Messages that follow each other from one sender are a group. */
  isFirstInGroup?: boolean;
  isLastInGroup?: boolean;
  /** The people in the conversation, to name those who have reacted. */
  participants?: ThreadParticipant[];
  onLongPress?: (message: ChatMessage) => void;
  onReactionPress?: (message: ChatMessage, emoji: string) => void;
  onThreadPress?: (message: ChatMessage) => void;
  onOpenParentThread?: (parentMessageId: string) => void;
  /** `onImagePress`, `onImageLongPress` and `onVideoPress` get the stored address of the attachment. */
  onImagePress?: (url: string) => void;
  onImageLongPress?: (url: string) => void;
  onVideoPress?: (url: string) => void;
}

export interface MessageInputProps {
  onSend: (text: string, options: MessageSendOptions) => void;
  placeholder?: string;
  /** The key under which the phone keeps what is being written. */
  draftKey?: string;
  replyTarget?: ReplyTarget | null;
  onClearReply?: () => void;
  /** Pictures and files can't be added. */
  isTextOnly?: boolean;
  showNotifyModeratorsToggle?: boolean;
  /** Who can be mentioned. */
  threadMembers?: ThreadParticipant[];
  userLevel?: number;
  currentUserId?: AccountId;
}

/** None of the actions closes the sheet: that is up to whoever opened it. */
export interface MessageActionsProps {
  /** Null while the sheet is closed. */
  message: ChatMessage | null;
  currentUserId: AccountId;
  onClose: () => void;
  onReact: (message: ChatMessage, emoji: string) => void;
  /** Left out where nobody can write. */
  onReply?: (message: ChatMessage) => void;
  onCopy: (message: ChatMessage) => void;
  onSave: (message: ChatMessage) => void;
  onForward: (message: ChatMessage) => void;
  onViewHistory: (message: ChatMessage) => void;
  onEdit: (message: ChatMessage) => void;
  onDelete: (message: ChatMessage) => void;
  onPin?: (message: ChatMessage) => void;
  canPin?: boolean;
  isPinned?: boolean;
}

export interface ReplyThreadPanelProps {
  /** Null while the panel is closed. Only its id is sure to be known. */
  parentMessage: ChatMessage | null;
  threadId: string;
  /** Empty while nobody is signed in to the chat. */
  chatUserId: AccountId;
  firstName?: string;
  /** Nobody can write in the conversation any more. */
  isClosed?: boolean;
  onClose: () => void;
  /** With the id of the reply that was just written. */
  onReplyCountChange?: (parentMessageId: string, count: number, replyId: string) => void;
}

/** What a conversation's screen tells of the conversation itself. */
export interface ThreadDetail {
  id: string;
  name: string;
  /** "dm", "channel" or "event"; others are conversations of another kind. */
  type: string;
  channelType?: string | null;
  /** An icon's name or a picture's address. */
  icon?: string | null;
  description?: string | null;
  createdAt?: string | null;
  /** Empty until they are known. */
  participants: ThreadParticipant[];
  memberCount?: number;
  isStarred: boolean;
  isPinned: boolean;
  notificationPref: NotificationPref;
  /** The patient's chart, in a care team's conversation. */
  chartId?: string;
  chartPatientInitials?: string;
  chartPatientAge?: number | null;
  chartPatientSex?: string;
  chartChiefComplaint?: string;
  chartEventName?: string | null;
}
