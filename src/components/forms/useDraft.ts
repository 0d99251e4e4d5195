import { useEffect, useEffectEvent, useRef } from 'react';

import { drafts } from '../../services/drafts';

const KEPT_AFTER_MS = 400;

/**
 * Keeps a long text on the phone while it is written, also over the end of the app, and hands it to `restore` the next
 * time. Call what it returns once the text is saved or thrown away.
 */
export function useDraft(key: string, text: string, restore: (draft: string) => void): () => void {
  /** The text as the phone has it; null until it has been looked up. */
  const known = useRef<string | null>(null);
  const isOver = useRef(false);
  const firstText = useRef(text);
  const takeUp = useEffectEvent((draft: string | null) => {
    // Whoever typed before the phone could answer goes on with what they typed.
    const isUntouched = text === firstText.current;
    known.current = draft !== null && isUntouched ? draft : firstText.current;
    if (draft !== null && isUntouched && draft !== text) restore(draft);
  });

  useEffect(() => {
    let isWanted = true;
    void drafts.read(key).then((draft) => isWanted && takeUp(draft));
    return () => void (isWanted = false);
  }, [key]);

  const keep = useEffectEvent(() => {
    if (isOver.current || known.current === null || known.current === text) return;
    known.current = text;
    void drafts.keep(key, text);
  });
  useEffect(() => {
    const timer = setTimeout(() => keep(), KEPT_AFTER_MS);
    return () => clearTimeout(timer);
  }, [text]);

  return () => {
    isOver.current = true;
    void drafts.drop(key);
  };
}
