import { useState } from 'react';

import type { AccountId } from '@/lib/ids';

export interface MentionSelection {
  type: 'user' | 'channel';
  /** Left out when the whole channel is mentioned. */
  id?: AccountId;
  displayName: string;
  avatarUrl?: string | null;
}

/** An "@" and the beginning of a name, right before the caret. */
const BEGUN = /@(\w*)$/;

/** Whom a text that is being written mentions, and the mention that is being typed. */
export function useMentions() {
  const [mentionQuery, setQuery] = useState<string | null>(null);
  const [mentionStartIndex, setStartIndex] = useState(0);
  const [showMentionPopover, setShowMentionPopover] = useState(false);
  const [selectedMentions, setSelected] = useState<MentionSelection[]>([]);

  function handleTextChange(text: string, caret: number) {
    const begun = text.slice(0, caret).match(BEGUN);
    setQuery(begun ? begun[1]! : null);
    if (begun) setStartIndex(begun.index!);
    setShowMentionPopover(begun !== null);
  }

  function insertMention(text: string, caret: number, selection: MentionSelection): string {
    const begun = text.slice(0, caret).match(BEGUN);
    if (!begun) return `${text}@${selection.displayName} `;
    const isKnown = selectedMentions.some(({ type, id }) => type === selection.type && id === selection.id);
    if (!isKnown) setSelected([...selectedMentions, selection]);
    setQuery(null);
    setShowMentionPopover(false);
    return `${text.slice(0, begun.index)}@${selection.displayName} ${text.slice(caret)}`;
  }

  function clearMentions() {
    setSelected([]);
    setQuery(null);
    setShowMentionPopover(false);
  }

  return {
    mentionQuery,
    mentionStartIndex,
    showMentionPopover,
    selectedMentions,
    handleTextChange,
    insertMention,
    getMentionedUserIds: () =>
      selectedMentions.flatMap(({ type, id }) => (type === 'user' && id ? [id] : [])),
    hasChannelMention: () => selectedMentions.some(({ type }) => type === 'channel'),
    clearMentions,
    setShowMentionPopover,
    /** Takes up the mentions of a draft. */
    restoreMentions: setSelected,
  };
}
