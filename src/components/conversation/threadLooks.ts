import Ionicons from '@expo/vector-icons/Ionicons';

import type { IconName } from '../basics/Icon';

import { isImageUrl } from './people';
import type { ThreadDetail } from './types';

type Looks = Pick<ThreadDetail, 'type' | 'channelType' | 'icon' | 'chartId'>;

const HEADER_ICONS: Record<string, IconName> = {
  global: 'globe-outline',
  regional: 'map-outline',
  venue: 'business-outline',
  emergency: 'warning-outline',
  private: 'lock-closed-outline',
  'tech-support': 'hardware-chip',
  scheduling: 'time',
  operations: 'settings',
};

const INTRO_ICONS: Record<string, IconName> = {
  private: 'lock-closed',
  global: 'globe',
  regional: 'map',
  venue: 'business',
  emergency: 'warning',
  'tech-support': 'hardware-chip',
  scheduling: 'time',
  operations: 'settings',
};

/** The icon of a conversation without a picture, in lists and in the bar above its messages. */
export function getThreadIcon({ type, channelType, icon, chartId }: Looks): IconName {
  if (chartId) return 'medkit';
  if (type === 'dm') return 'person';
  if (type !== 'event' && type !== 'channel') return 'chatbubble';
  if (isIconName(icon)) return icon;
  return type === 'event' ? 'calendar' : (HEADER_ICONS[channelType ?? ''] ?? 'megaphone');
}

/** The icon at the beginning of a conversation, which shows its kind. */
export function getChannelIcon({ type, channelType }: Looks): IconName {
  return type === 'event' ? 'calendar' : (INTRO_ICONS[channelType ?? ''] ?? 'megaphone');
}

/** Such as "Tech Support Channel". */
export function getTypeLabel({ type, channelType }: Looks): string {
  if (type === 'event') return 'Group';
  const words = (channelType ?? '').split('-').filter(Boolean);
  return [...words.map((word) => word[0]!.toUpperCase() + word.slice(1)), 'Channel'].join(' ');
}

/** Whether the icon font has an icon of this name. Other names may be stored too. */
function isIconName(icon: string | null | undefined): icon is IconName {
  return Boolean(icon) && !isImageUrl(icon) && icon! in Ionicons.glyphMap;
}
