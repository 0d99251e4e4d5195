/*
 * Holds the words, icons and routes that differ between the sections and between the kinds of
 * groups. The screen takes the search hint and the empty state from here, and the header takes the
 * title and the button. Both tables are Records over a union, so a new section or kind doesn't
 * compile until it has an entry.
 */
import type { GroupKind } from '@/api/chat/threadLists';
import type { ThreadSection } from '@/api/chat/types';
import type { IconName } from '@/components/basics/Icon';

interface Section {
  title: string;
  searchHint: string;
  /**
   * Spread into EmptyState as props, so these names must fit that component.
   */
  empty: { icon: IconName; title: string; message: string };
  /** The button for a new conversation. */
  create: { route: 'NewMessage' | 'CreateGroup' | 'CreateChannel'; label: string };
}

export const SECTIONS: Record<ThreadSection, Section> = {
  dms: {
    title: 'Direct Messages',
    searchHint: 'Search direct messages...',
    empty: {
      icon: 'chatbubble-outline',
      title: 'No direct messages',
      message: 'Start a conversation with a team member',
    },
    create: { route: 'NewMessage', label: 'New message' },
  },
  events: {
    title: 'Groups',
    searchHint: 'Search groups...',
    empty: {
      icon: 'people-outline',
      title: 'No group chats',
      message: 'Group and care team chats will appear here',
    },
    create: { route: 'CreateGroup', label: 'New group' },
  },
  channels: {
    title: 'Channels',
    searchHint: 'Search channels...',
    empty: {
      icon: 'megaphone-outline',
      title: 'No channels',
      message: 'Global and regional channels appear here',
    },
    create: { route: 'CreateChannel', label: 'New channel' },
  },
};

/**
 * On a screen for one kind, this title replaces "Groups" in the header, while the hint and the
 * empty state remain those of 'events'.
 */
export const KINDS: Record<GroupKind, { title: string; icon: IconName }> = {
  event: { title: 'Event Groups', icon: 'calendar-outline' },
  project: { title: 'Project Groups', icon: 'briefcase-outline' },
  private: { title: 'Private Groups', icon: 'lock-closed-outline' },
  chart: { title: 'Care Team Chats', icon: 'medkit-outline' },
};
