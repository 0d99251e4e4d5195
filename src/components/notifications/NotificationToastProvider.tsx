/*
 * Feeds one toast presenter with pushes, banners and returns to the app, and draws the toast that
 * it currently holds. The presenter is made once and outlives a change of user, whereas the
 * listeners and the drawing belong to a component that is mounted for one signed-in user. Screens
 * below reach the presenter's operations through the context. A tap dismisses the toast and then
 * opens what it is about, and an expanded toast of a single chat message offers a reply.
 */
import { createContext, useContext, useEffect, useState, type ReactNode } from 'react';
import { AppState } from 'react-native';

import { fetchMissedMessages } from '@/api/notifications/appNotifications';
import { openTarget, routeNotification } from '@/api/notifications/routing';
import type { AuthUser } from '@/api/session/authUser';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useStore } from '@/lib/state/store';
import { addNotificationReceivedListener } from '@/services/push/devicePush';
import { bannersToDraw } from '@/services/push/pushEvents';
import { useAppSettings } from '@/theme/AppSettings';

import { NotificationCentre } from './NotificationCentre';
import { NotificationQuickReply } from './NotificationQuickReply';
import { NotificationToast, ToastPlace } from './NotificationToast';
import { createToastPresenter, type ShownToast, type ToastPresenter } from './toastPresenter';

/**
 * Null marks the lack of a provider, which the hook below turns into an error.
 */
const NotificationToastContext = createContext<ToastPresenter['operations'] | null>(null);

/** Lets a screen that shows a thread or a channel silence its toasts while it is open. */
export function useNotificationToast(): ToastPresenter['operations'] {
  const toast = useContext(NotificationToastContext);
  if (!toast) throw new Error('useNotificationToast must be used within NotificationToastProvider');
  return toast;
}

interface NotificationToastProviderProps {
  /** Sends a chat message. Without it a toast offers no reply. */
  sendMessage?: (accessToken: string, senderId: string, threadId: string, text: string) => Promise<unknown>;
  children: ReactNode;
}

/** Shows the app's own toasts, which tell of pushes and of missed messages. */
export function NotificationToastProvider({ sendMessage, children }: NotificationToastProviderProps) {
  // The function itself is passed, so React calls it once and the presenter stays the same at
  // every render.
  const [presenter] = useState(createToastPresenter);
  // The user's chatUserId is the key of the toasts. Another user therefore gets them newly
  // mounted, with the centre closed and the listeners registered again.
  const { user } = useAuth();
  // What start returns goes to React as the cleanup of this effect.
  useEffect(() => presenter.start(), [presenter]);
  return (
    <NotificationToastContext value={presenter.operations}>
      {children}
      {user && <Toasts key={user.chatUserId} user={user} presenter={presenter} sendMessage={sendMessage} />}
    </NotificationToastContext>
  );
}

interface ToastsProps extends Pick<NotificationToastProviderProps, 'sendMessage'> {
  user: AuthUser;
  presenter: ToastPresenter;
}

/** The toasts for one user. None of them remains for the next user of the phone. */
function Toasts({ user, presenter, sendMessage }: ToastsProps) {
  const [isCentreOpen, setCentreOpen] = useState(false);
  const { toast, isExpanded, isWriting } = useStore(presenter);
  const { themeMode } = useAppSettings();
  const { dismiss } = presenter.operations;

  // The presenter lives on after this component, so the cleanup must dismiss the toast as well as
  // remove the listeners. Otherwise the presenter would still hold it for whoever signs in next.
  useEffect(() => {
    const listeners = [
      addNotificationReceivedListener(presenter.receive),
      bannersToDraw.listen(presenter.showBanner),
    ];
    return () => {
      listeners.forEach((listener) => listener.remove());
      presenter.operations.dismiss();
    };
  }, [presenter]);
  useMissedMessages(user.chatUserId, presenter.showMissed);

  // The toast is passed in, so its target is still at hand after the dismissal. Push data that
  // came with it goes first; without such data the target in its content decides, which is either
  // the panel here or a screen.
  function open({ content, routed }: ShownToast) {
    dismiss();
    if (routed) routeNotification(routed);
    else if (content.navigateTo === 'NotificationsPanel') setCentreOpen(true);
    else openTarget(content.navigateTo);
  }

  const sendReply = toast && replyTo(toast);

  /**
   * A reply goes to the message that the toast shows. So no reply can be begun on a toast that stands for several messages.
   */
  function replyTo({ content, count, threadId }: ShownToast) {
    // Null means that no field is shown. The access token, the sender and the thread are all
    // needed to send.
    if (!sendMessage || !user.chatToken || !user.chatUserId || !threadId) return null;
    // The target is either a plain string or an object with a screen, so the string has to be
    // ruled out first.
    const isMessage =
      content.navigateTo !== 'NotificationsPanel' && content.navigateTo.screen === 'Conversation';
    // A count of 2 prevents a reply from being begun, but if the second message arrives while one
    // is being written, isWriting keeps the field in place.
    if (!isMessage || (count > 1 && !isWriting)) return null;
    const { chatToken, chatUserId } = user;
    return (text: string) => sendMessage(chatToken, chatUserId, threadId, text);
  }

  return (
    <>
      <ToastPlace>
        {toast && (
          <NotificationToast
            key={toast.id}
            toast={toast.content}
            aggregateCount={toast.count}
            latestSender={toast.latestSender}
            latestBody={toast.latestBody}
            colorMode={themeMode}
            expanded={isExpanded}
            replySlot={
              isExpanded && sendReply ? (
                <NotificationQuickReply
                  colorMode={themeMode}
                  onWriting={presenter.setWriting}
                  onSend={sendReply}
                  onClose={dismiss}
                />
              ) : null
            }
            onPress={() => open(toast)}
            onDismiss={dismiss}
            onExpand={presenter.expand}
          />
        )}
      </ToastPlace>
      <NotificationCentre visible={isCentreOpen} onClose={() => setCentreOpen(false)} />
    </>
  );
}

/** When the user returns to the app, sums up the messages that they have received meanwhile. */
function useMissedMessages(userId: string | null | undefined, show: ToastPresenter['showMissed']): void {
  useEffect(() => {
    if (!userId) return;
    // Turns false on cleanup, so that an answer which arrives after the user has gone isn't shown
    // to the next one.
    let isWanted = true;
    let leftAt: string | null = null;
    const listener = AppState.addEventListener('change', async (state) => {
      if (state !== 'active') {
        // Keeps the first moment of leaving. iOS reports “inactive” before “background”, and the
        // second report must not move the start of the absence.
        leftAt ??= new Date().toISOString();
      } else if (leftAt) {
        const since = leftAt;
        // Cleared before the wait, so that leaving again during the fetch notes a new time.
        leftAt = null;
        const { messages, threads } = await fetchMissedMessages(userId, since);
        if (isWanted && threads > 0) show(messages, threads);
      }
    });
    return () => {
      isWanted = false;
      listener.remove();
    };
  }, [userId, show]);
}
