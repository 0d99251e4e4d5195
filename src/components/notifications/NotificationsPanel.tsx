import { useState } from 'react';
import { FlatList } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import type { AppNotification } from '@/api/notifications/appNotifications';
import { isAlertNotification, isMessageNotification } from '@/api/notifications/sorting';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { AccountId } from '@/lib/ids';
import { withCount } from '@/lib/text/countOf';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Chip } from '../basics/Chip';
import { Divider } from '../basics/Divider';
import { IconButton } from '../basics/IconButton';
import { FRAME_WIDTHS } from '../screen/frameWidths';
import { EmptyState } from '../states/EmptyState';
import { NotLoaded } from '../states/NotLoaded';
import { OldDataLine } from '../states/OldDataLine';
import { Text } from '../basics/Text';
import { TextButton } from '../basics/TextButton';
import { AppNotificationItem } from './AppNotificationItem';
import { ButtonReveal, type ButtonLayout } from '../overlays/ButtonReveal';
import { useNotificationList } from './useNotificationList';

const FILTERS = ['All', 'Messages', 'Alerts'] as const;
type Filter = (typeof FILTERS)[number];

const TESTS: Record<Filter, (notification: AppNotification) => boolean> = {
  All: () => true,
  Messages: isMessageNotification,
  Alerts: isAlertNotification,
};

interface NotificationsPanelProps {
  visible: boolean;
  /** Called when the panel has closed itself. Set `visible` to false then. */
  onClose: () => void;
  /** Close the panel and open what the notification is about. */
  onAppNotificationPress: (notification: AppNotification) => void;
  /** The bell out of which the panel grows. */
  buttonLayout?: ButtonLayout;
  onUnreadCountChange?: (count: number) => void;
}

/** The signed-in user's notifications, over the screen. It stays mounted while it is hidden, so that it keeps its filter. */
export function NotificationsPanel(props: NotificationsPanelProps) {
  const { user } = useAuth();
  return (
    <Panel
      key={user?.chatUserId}
      userId={user?.chatUserId}
      accessToken={user?.chatToken ?? undefined}
      {...props}
    />
  );
}

function Panel({
  visible,
  onClose,
  onAppNotificationPress,
  buttonLayout,
  accessToken,
  userId,
  onUnreadCountChange,
}: NotificationsPanelProps & { accessToken?: string; userId?: AccountId | null }) {
  const [filter, setFilter] = useState<Filter>('All');
  const list = useNotificationList({ visible, accessToken, userId, onUnreadCountChange });
  if (!visible) return null;

  function press(notification: AppNotification) {
    void list.markAsRead(notification);
    onAppNotificationPress(notification);
  }

  return (
    <ButtonReveal from={buttonLayout} onClosed={onClose}>
      {(close) => (
        <PanelFrame>
          <Row padY="sm" gap="sm" padX="md">
            {/* With large text, "Mark all read" moves below the title, and the close button stays in its corner. */}
            <Row fill wrap justify="between" style={{ columnGap: spacing.sm }}>
              <Text shrink size="headline" weight="bold" heading={1} numberOfLines={1} adjustsFontSizeToFit>
                Notifications
              </Text>
              {list.hasUnread && (
                <TextButton
                  label="Mark all read"
                  size="label"
                  color="textSecondary"
                  style={{ paddingHorizontal: spacing.sm }}
                  onPress={list.markAllAsRead}
                />
              )}
            </Row>
            <IconButton icon="close" label="Close" background="surface" onPress={close} />
          </Row>
          <FilterPills notifications={list.notifications ?? []} filter={filter} onChange={setFilter} />
          <NotificationRows list={list} filter={filter} onPress={press} />
        </PanelFrame>
      )}
    </ButtonReveal>
  );
}

function PanelFrame({ children }: { children: React.ReactNode }) {
  const insets = useSafeAreaInsets();
  return (
    <Column
      fill
      maxWidth={FRAME_WIDTHS.text}
      role="dialog"
      aria-label="Notifications"
      style={{
        paddingTop: insets.top,
        paddingLeft: insets.left,
        paddingRight: insets.right,
      }}
    >
      {children}
    </Column>
  );
}

interface FilterPillsProps {
  notifications: AppNotification[];
  filter: Filter;
  onChange: (filter: Filter) => void;
}

function FilterPills({ notifications, filter, onChange }: FilterPillsProps) {
  const unreadIn = (name: Filter) =>
    name === 'All' ? 0 : notifications.filter((row) => !row.read && TESTS[name](row)).length;
  return (
    <Row gap="sm" padX="md" wrap accessibilityRole="tablist" style={{ paddingBottom: 12 }}>
      {FILTERS.map((name) => {
        const unread = unreadIn(name);
        return (
          <Chip
            key={name}
            role="tab"
            label={withCount(name, unread)}
            selected={name === filter}
            onPress={() => onChange(name)}
          />
        );
      })}
    </Row>
  );
}

interface NotificationRowsProps {
  list: ReturnType<typeof useNotificationList>;
  filter: Filter;
  onPress: (notification: AppNotification) => void;
}

function NotificationRows({ list, filter, onPress }: NotificationRowsProps) {
  const insets = useSafeAreaInsets();
  const { notifications, oldSince } = list;
  if (!notifications) return <NotLoaded {...list} />;
  return (
    <FlatList
      data={notifications.filter(TESTS[filter])}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <AppNotificationItem notification={item} onPress={onPress} />}
      ItemSeparatorComponent={Divider}
      ListHeaderComponent={<OldDataLine since={oldSince} />}
      ListEmptyComponent={<EmptyList filter={filter} />}
      contentContainerStyle={{ flexGrow: 1, paddingBottom: insets.bottom + spacing.md }}
    />
  );
}

function EmptyList({ filter }: { filter: Filter }) {
  if (filter === 'Alerts') {
    return (
      <EmptyState
        icon="megaphone-outline"
        title="Global Alerts"
        message="Shift updates, feed posts, and team alerts will appear here."
      />
    );
  }
  return (
    <EmptyState
      icon="notifications-off-outline"
      title="No notifications"
      message={filter === 'All' ? "You're all caught up!" : 'No messages to show'}
    />
  );
}
