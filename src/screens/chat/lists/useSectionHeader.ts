import { useNavigation } from '@react-navigation/native';

import type { ThreadSection } from '@/api/chat/types';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useAppHeader } from '@/contexts/shell/useAppHeader';

import { SECTIONS } from './sections';

/** Puts the way back into the app's header and, for users who may, the button for a new conversation. */
export function useSectionHeader(section: ThreadSection, title = SECTIONS[section].title): void {
  const navigation = useNavigation();
  const { label, route } = SECTIONS[section].create;
  const mayCreate = useMayCreate(section);
  useAppHeader({
    title,
    back: navigation.goBack,
    action: mayCreate
      ? { icon: 'add', accessibilityLabel: label, onPress: () => navigation.navigate(route) }
      : null,
  });
}

function useMayCreate(section: ThreadSection): boolean {
  const { isGlobalAdmin, canManageGroups } = useChatTab();
  const may = { dms: true, events: isGlobalAdmin, channels: canManageGroups };
  return may[section];
}
