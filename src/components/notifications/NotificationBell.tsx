/*
 * Draws the bell with its unread count and holds whether the notification centre is open. A press
 * measures the bell first, and the centre opens from the callback of that measurement, so it gets
 * the button's place in the window together with the order to show itself.
 */
import { useRef, useState } from 'react';
import { View } from 'react-native';

import { useUnreadNotifications } from '@/contexts/shell/useUnreadNotifications';

import { CountBadge } from '../basics/CountBadge';
import { IconButton } from '../basics/IconButton';
import type { ButtonLayout } from '../overlays/ButtonReveal';
import { NotificationCentre } from './NotificationCentre';

/** Shows how many notifications are unread, and opens them. They are also counted anew whenever `place` changes. */
export function NotificationBell({ place }: { place?: string }) {
  const unreadCount = useUnreadNotifications(place);
  const bell = useRef<View>(null);
  const [buttonLayout, setButtonLayout] = useState<ButtonLayout>();
  const [isOpen, setOpen] = useState(false);

  // The place is measured anew at each press, as the bell may have moved since the last one. While
  // the ref is empty the optional call does nothing, and the centre stays closed.
  function open() {
    bell.current?.measureInWindow((x, y, width, height) => {
      setButtonLayout({ x, y, width, height });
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
      <NotificationCentre visible={isOpen} buttonLayout={buttonLayout} onClose={() => setOpen(false)} />
    </View>
  );
}
