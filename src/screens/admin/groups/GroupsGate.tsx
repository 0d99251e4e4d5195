/*
 * Shows its children when the chat context grants group management, and otherwise draws a full
 * screen of its own with a back button, holding either a loading state or a refusal.
 */
import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';

import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { LoadingState } from '@/components/states/LoadingState';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';

/** Lets in whoever looks after the office's teams. */
export function GroupsGate({ children }: { children: ReactNode }) {
  const { goBack } = useNavigation();
  const { canManageGroups, smsAccessLoading } = useChatTab();
  // Tested before the loading flag, so the children stay up for a permitted user even while access
  // is still loading.
  if (canManageGroups) return children;
  return (
    <Screen header={<ScreenHeader title="Admin Groups" onBack={goBack} />}>
      {smsAccessLoading ? (
        <LoadingState />
      ) : (
        <EmptyState icon="lock-closed-outline" title="You don't have permission to manage admin groups." />
      )}
    </Screen>
  );
}
