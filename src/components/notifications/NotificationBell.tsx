import { useRef, useState } from 'react';
import { View } from 'react-native';

import { routeNotification } from '../../api/notifications/routing';
import { useUnreadNotifications } from '../../contexts/useUnreadNotifications';
import { CountBadge } from '../CountBadge';
import { IconButton } from '../IconButton';
import { NotificationsPanel } from './NotificationsPanel';

interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Shows how many notifications are unread, and opens them. */
export function NotificationBell() {
  const { unreadCount, setUnreadCount } = useUnreadNotifications();
  const bell = useRef<View>(null);
  const [place, setPlace] = useState<Rectangle>();
  const [isOpen, setOpen] = useState(false);

  function open() {
    bell.current?.measureInWindow((x, y, width, height) => {
      setPlace({ x, y, width, height });
      setOpen(true);
    });
  }

  return (
    <View ref={bell}>
      <IconButton
        icon="notifications-outline"
        label={unreadCount > 0 ? `Notifications, ${unreadCount} unread` : 'Notifications'}
        background="surface"
        onPress={open}
      />
      <View pointerEvents="none" aria-hidden style={{ position: 'absolute', top: -4, right: -4 }}>
        <CountBadge count={unreadCount} />
      </View>
      <NotificationsPanel
        visible={isOpen}
        buttonLayout={place}
        onClose={() => setOpen(false)}
        onUnreadCountChange={setUnreadCount}
        onAppNotificationPress={({ data, category }) => {
          setOpen(false);
          routeNotification(data, { category });
        }}
      />
    </View>
  );
}
