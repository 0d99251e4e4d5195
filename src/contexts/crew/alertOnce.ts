import AsyncStorage from '@react-native-async-storage/async-storage';
import { AppState } from 'react-native';

import { whoWrites } from '@/services/unsent/drafts';

interface AlertOptions<Content> {
  idOf: (content: Content) => string;
  /** Where the phone remembers what was shown last. Without it, each alert is shown. */
  storageKey?: string;
  /** Calls somebody who can't see it yet, because the app is locked or behind another. */
  ring: (content: Content) => void;
}

/** Whatever is covered sooner, such as by the lock, nobody has read. */
const READ_AFTER_MS = 1_000;

/** The next person on the same device hasn't been told. */
const toOwner = (id: string) => `${whoWrites()} ${id}`;

/** Shows something once, also over a restart of the app. What nobody can see yet waits until they can. */
export function createAlertOnce<Content>({ idOf, storageKey, ring }: AlertOptions<Content>) {
  let show: ((content: Content) => void) | null = null;
  let waiting: Content | null = null;
  /** Undefined until the phone has been asked. */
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

  /** For whoever comes next, what still waits here is no news. */
  function dropWaiting(): void {
    takenBack++;
    waiting = shown = null;
  }

  /** Whoever acts on it knows of it, also after a restart. */
  function markKnown(id: string): void {
    dropWaiting();
    remember(id);
  }

  /** It holds no more: when it comes again, it is shown again. */
  function takeBack(): void {
    dropWaiting();
    if (!storageKey || lastShown === null) return;
    lastShown = null;
    void AsyncStorage.removeItem(storageKey).catch(() => {});
  }

  /** Null when whoever shows it goes away. */
  function setShow(next: ((content: Content) => void) | null): void {
    if (!next && shown && Date.now() - shown.at < READ_AFTER_MS) waiting ??= shown.content;
    show = next;
    showWaiting();
  }

  return { raise, markKnown, takeBack, dropWaiting, setShow, showWaiting };
}
