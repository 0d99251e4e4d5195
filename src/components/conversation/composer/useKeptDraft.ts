import { useEffect, useEffectEvent, useRef } from 'react';
import { AppState } from 'react-native';

import { drafts } from '../../../services/drafts';

import type { MentionSelection } from './useMentions';

const KEPT_AFTER_MS = 400;

export interface Draft {
  text: string;
  mentions: MentionSelection[];
}

/**
 * Keeps what is being written on the phone until it is sent, and hands it to `restore` the next time. Nothing is lost by
 * leaving in the middle of a word.
 */
export function useKeptDraft(key: string | undefined, draft: Draft, restore: (draft: Draft) => void): void {
  /** The text as the phone has it; null until it has been looked up. */
  const known = useRef<string | null>(null);

  const takeUp = useEffectEvent((kept: Draft | null) => {
    known.current = kept?.text ?? '';
    // Whoever typed before the phone could answer goes on with what they typed.
    if (kept && draft.text === '') restore(kept);
  });
  const keep = useEffectEvent((isUnder: string) => {
    if (known.current === null || known.current === draft.text) return;
    known.current = draft.text;
    if (draft.text.trim()) void drafts.keep(isUnder, JSON.stringify(draft));
    else void drafts.drop(isUnder);
  });

  useEffect(() => {
    if (!key) return;
    let isWanted = true;
    void drafts.read(key).then((kept) => isWanted && takeUp(parse(kept)));
    const listener = AppState.addEventListener('change', () => keep(key));
    return () => {
      isWanted = false;
      listener.remove();
      keep(key);
      known.current = null;
    };
  }, [key]);

  const { text } = draft;
  useEffect(() => {
    if (!key) return;
    // What has been sent must not come back.
    const timer = setTimeout(() => keep(key), text === '' ? 0 : KEPT_AFTER_MS);
    return () => clearTimeout(timer);
  }, [key, text]);
}

function parse(kept: string | null): Draft | null {
  try {
    const { text, mentions = [] } = JSON.parse(kept ?? '') as Partial<Draft>;
    return text ? { text, mentions } : null;
  } catch {
    return null;
  }
}
