import { routeNotification } from '../../api/notifications/routing';
import { setUnreadCount } from '../../contexts/useUnreadNotifications';
import type { ButtonLayout } from './BellReveal';
import { NotificationsPanel } from './NotificationsPanel';

interface NotificationCentreProps {
  visible: boolean;
  onClose: () => void;
  buttonLayout?: ButtonLayout;
}

/** The panel with what every place that opens it does: a tapped line leads to its screen, and all bells know the count. */
export function NotificationCentre({ onClose, ...panel }: NotificationCentreProps) {
  return (
    <NotificationsPanel
      {...panel}
      onClose={onClose}
      onUnreadCountChange={setUnreadCount}
      onAppNotificationPress={({ data, category }) => {
        onClose();
        routeNotification(data, { category });
      }}
    />
  );
}
