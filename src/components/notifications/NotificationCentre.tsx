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

/** The panel with what every place that opens it does: a tapped line leads to its screen, and all bells know the count. */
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
        // The line shows the beginning of its text, and no screen shows the rest.
        if (leadsNowhere(data, { category, isSmsChannelVisible }))
          showAlert(title, body, [{ text: 'OK', onPress: open }]);
        else open();
      }}
    />
  );
}
