import type { NotificationPayload, PushMessage } from '@/lib/notifications/notificationPayload';
import { createStore } from '@/lib/state/store';
import { shorten } from '@/lib/text/shorten';
import {
  buildResumeSummaryContent,
  buildToastContent,
  HANDLED_TYPES,
  plainToast,
  type ToastContent,
} from '@/lib/notifications/toastContent';
import { isSuppressed, setToastHandlerState } from '@/services/push/foregroundPresentation';

const SHOWN_MS = 5000;
const MAX_TEXT_LENGTH = 100;

export interface ShownToast {
  /** A toast that replaces another one has a new id. */
  id: number;
  content: ToastContent;
  /** How many push notifications the toast stands for. */
  count: number;
  latestSender: string;
  latestBody: string;
  threadId?: string;
  channelTag?: string;
  /**
   * The data of a push notification whose banner the system left to the app. A tap on the toast opens what a tap on the
   * system's banner would.
   */
  routed?: NotificationPayload;
}

interface ToastState {
  toast: ShownToast | null;
  isExpanded: boolean;
  /** The user is writing a reply in the toast, so no other push notification may replace it. */
  isWriting: boolean;
}

const NONE: ToastState = { toast: null, isExpanded: false, isWriting: false };

export type ToastPresenter = ReturnType<typeof createToastPresenter>;

/** Shows one toast at a time. Further push notifications of the same thread or channel are counted in it. */
export function createToastPresenter() {
  const { current, change, subscribe } = createStore<ToastState>(NONE);
  // These sets are shared with the code that decides how the system presents a push notification.
  const threads = new Set<string>();
  const channels = new Set<string>();
  let shown = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function start(): () => void {
    setToastHandlerState({ enabled: true, suppressedThreadIds: threads, suppressedChannelTags: channels });
    return () => {
      clearTimeout(timer);
      setToastHandlerState({
        enabled: false,
        suppressedThreadIds: new Set(),
        suppressedChannelTags: new Set(),
      });
    };
  }

  function dismiss(): void {
    clearTimeout(timer);
    change(NONE);
  }

  /** An expanded toast doesn't go by itself, unless another push notification comes. */
  function expand(): void {
    clearTimeout(timer);
    change({ isExpanded: true });
  }

  function goLater(): void {
    clearTimeout(timer);
    timer = setTimeout(dismiss, SHOWN_MS);
  }

  function show(content: ToastContent, about: NotificationPayload = {}, routed?: NotificationPayload): void {
    if (current().isWriting) return;
    const { threadId, channelTag } = about;
    change({
      toast: { id: ++shown, content, count: 1, ...latestOf(about), threadId, channelTag, routed },
      isExpanded: false,
    });
    goLater();
  }

  function receive({ data }: PushMessage): void {
    if (!data.type || !HANDLED_TYPES.has(data.type) || isSuppressed(data)) return;
    const { toast, isWriting } = current();
    if (toast && belongsTo(toast, data)) {
      change({ toast: { ...toast, count: toast.count + 1, ...latestOf(data) } });
      if (!isWriting) goLater();
    } else {
      show(buildToastContent(data), data);
    }
  }

  /** Removes the toast about something that the user has opened, unless they are writing a reply in it. */
  function dismissOf(opened: NotificationPayload): void {
    const { toast, isWriting } = current();
    if (toast && !isWriting && belongsTo(toast, opened)) dismiss();
  }

  return {
    current,
    subscribe,
    start,
    expand,
    setWriting: (isWriting: boolean) => change({ isWriting }),
    receive,
    showBanner: ({ title, body, data }: PushMessage) => show(plainToast(title, body), {}, data),
    showMissed: (messages: number, inThreads: number) => show(buildResumeSummaryContent(messages, inThreads)),
    operations: {
      suppressForThread(threadId: string) {
        threads.add(threadId);
        dismissOf({ threadId });
      },
      unsuppressThread: (threadId: string) => void threads.delete(threadId),
      suppressForChannel(channelTag: string) {
        channels.add(channelTag);
        dismissOf({ channelTag });
      },
      unsuppressChannel: (channelTag: string) => void channels.delete(channelTag),
      dismiss,
    },
  };
}

function belongsTo(toast: ShownToast, { threadId, channelTag }: NotificationPayload): boolean {
  return (
    (threadId !== undefined && threadId === toast.threadId) ||
    (channelTag !== undefined && channelTag === toast.channelTag)
  );
}

function latestOf({ senderName = '', messageText = '' }: NotificationPayload) {
  return { latestSender: senderName, latestBody: shorten(messageText, MAX_TEXT_LENGTH) };
}
