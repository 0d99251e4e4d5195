import { modal } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { ConversationScreen } from './conversation/ConversationScreen';
import { CreateChannelScreen } from './create/CreateChannelScreen';
import { CreateGroupScreen } from './create/CreateGroupScreen';
import { NewMessageScreen } from './create/NewMessageScreen';
import { ChatHubScreen } from './hub/ChatHubScreen';
import { GroupsHubScreen } from './hub/GroupsHubScreen';
import { SmsHubScreen } from './hub/SmsHubScreen';
import { ChatScreen } from './lists/ChatScreen';
import { ChannelSettingsScreen } from './settings/ChannelSettingsScreen';

/** The lists in the tab "Comms". */
export type ChatTabRoutes = {
  ChatHub: undefined;
  GroupsHub: undefined;
  SmsHub: undefined;
  ChatSection: {
    section: 'dms' | 'events' | 'channels' | 'sms';
    /** For the section "events", which shows all groups without it. */
    groupType?: 'event' | 'project' | 'private' | 'chart';
    /** For the section "sms". */
    channelTag?: string;
  };
};

export type ChatRoutes = {
  Conversation: {
    threadId: string;
    /** What the opener knows of the thread, shown until it is loaded. */
    threadName: string;
    /** "dm", "channel" or "event"; notifications may carry others. */
    threadType: string;
    channelType?: string;
    icon?: string;
    isStarred?: boolean;
    isPinned?: boolean;
    memberCount?: number;
    /** The patient's chart, in a care team's thread. */
    chartId?: string;
    chartPatientInitials?: string;
    chartPatientAge?: number | null;
    chartPatientSex?: string;
    chartChiefComplaint?: string;
    chartEventName?: string;
    /** The message to bring into view. */
    initialMessageId?: string;
  };
  CreateChannel: undefined;
  CreateGroup:
    | {
        initialGroupType?: 'event' | 'venue' | 'private';
        /** The event's hosted id. */
        eventId?: string;
        eventName?: string;
      }
    | undefined;
  NewMessage: undefined;
  ChannelSettings: { threadId: string };
};

export const chatTabRoutes: Routes<ChatTabRoutes> = {
  ChatHub: { getComponent: () => ChatHubScreen },
  GroupsHub: { getComponent: () => GroupsHubScreen },
  SmsHub: { getComponent: () => SmsHubScreen },
  ChatSection: { getComponent: () => ChatScreen },
};

export const chatRoutes: Routes<ChatRoutes> = {
  Conversation: { getComponent: () => ConversationScreen, getId: ({ params }) => params.threadId },
  CreateChannel: { getComponent: () => CreateChannelScreen, options: modal },
  CreateGroup: { getComponent: () => CreateGroupScreen, options: modal },
  NewMessage: { getComponent: () => NewMessageScreen, options: modal },
  ChannelSettings: { getComponent: () => ChannelSettingsScreen, options: modal },
};
