import AsyncStorage from '@react-native-async-storage/async-storage';
import { AppState } from 'react-native';

import { whoWrites } from '@/services/unsent/drafts';

interface AlertOptions<Content> {
  idOf: (content: Content) => string;
  /** Where the phone remembers what was shown last. Without it, each alert is shown. */
  storageKey?: string;
  /** Calls somebody who can't see the alert yet, because the app is locked or in the background. */
  ring: (content: Content) => void;
}

/** An alert that is covered sooner than this, for example by the app's lock, counts as unread. */
const READ_AFTER_MS = 1_000;

/** Marks an alert's id with the user who has seen it: the next user of the same device hasn't. */
const toOwner = (id: string) => `${whoWrites()} ${id}`;

/**
 * Shows alerts that may be raised several times for the same thing. An alert that nobody can see yet waits until somebody
 * can.
 */
export function createAlertOnce<Content>({ idOf, storageKey, ring }: AlertOptions<Content>) {
  let show: ((content: Content) => void) | null = null;
  let waiting: Content | null = null;
  /** The id of the last alert that was shown. Undefined until it has been read from the phone's storage. */
  let lastShown: string | null | undefined = storageKey ? undefined : null;
  let takenBack = 0;
  let shown: { content: Content; at: number } | null = null;

  function showWaiting(): void {
    if (waiting === null || !show || AppState.currentState === 'background') return;
    const content = waiting;
    waiting = null;
    remember(idOf(content));
    shown = { content, at: Date.now() };
    show(content);
  }

  function remember(id: string): void {
    if (!storageKey) return;
    lastShown = toOwner(id);
    void AsyncStorage.setItem(storageKey, lastShown).catch(() => {});
  }

  async function raise(content: Content): Promise<void> {
    const before = takenBack;
    if (lastShown === undefined) {
      // An alert too many is better than none.
      const stored = await AsyncStorage.getItem(storageKey!).catch(() => null);
      if (lastShown === undefined) lastShown = stored;
    }
    if (before !== takenBack || lastShown === toOwner(idOf(content))) return;
    const isNew = waiting === null || idOf(waiting) !== idOf(content);
    waiting = content;
    showWaiting();
    if (waiting && isNew) ring(content);
  }

  /** Drops an alert that still waits, for example because another user has signed in. */
  function dropWaiting(): void {
    takenBack++;
    waiting = shown = null;
  }

  /** Counts an alert as seen, also after a restart, because the user has already acted on it. */
  function markKnown(id: string): void {
    dropWaiting();
    remember(id);
  }

  /** Call this when an alert no longer holds. If it comes again, it is then shown again. */
  function takeBack(): void {
    dropWaiting();
    if (!storageKey || lastShown === null) return;
    lastShown = null;
    void AsyncStorage.removeItem(storageKey).catch(() => {});
  }

  /** Sets the function that shows alerts. Null when its component goes away. */
  function setShow(next: ((content: Content) => void) | null): void {
    if (!next && shown && Date.now() - shown.at < READ_AFTER_MS) waiting ??= shown.content;
    show = next;
    showWaiting();
  }

  return { raise, markKnown, takeBack, dropWaiting, setShow, showWaiting };
}
