import { leadsNowhere, routeNotification } from '@/api/notifications/routing';
import { useChatTabLater } from '@/contexts/chat/ChatTabProvider';
import { setUnreadCount } from '@/contexts/shell/useUnreadNotifications';
import { showAlert } from '@/services/alert';

import type { ButtonLayout } from '../overlays/ButtonReveal';
import { NotificationsPanel } from './NotificationsPanel';

interface NotificationCentreProps {
  visible: boolean;
  onClose: () => void;
  buttonLayout?: ButtonLayout;
}

/**
 * The notifications panel, with what all places that open it share: what a tap on a notification does, and the new count for
 * all bells.
 */
export function NotificationCentre({ onClose, ...panel }: NotificationCentreProps) {
  const { visibleSmsChannels } = useChatTabLater();
  const isSmsChannelVisible = (channelTag: string) =>
    visibleSmsChannels?.some(({ tag }) => tag === channelTag) ?? true;
  return (
    <NotificationsPanel
      {...panel}
      onClose={onClose}
      onUnreadCountChange={setUnreadCount}
      onAppNotificationPress={({ title, body, data, category }) => {
        function open() {
          onClose();
          routeNotification(data, { category, isSmsChannelVisible });
        }
        // The list shows only the beginning of this notification's text, and no screen shows the rest.
        if (leadsNowhere(data, { category, isSmsChannelVisible }))
          showAlert(title, body, [{ text: 'OK', onPress: open }]);
        else open();
      }}
    />
  );
}
