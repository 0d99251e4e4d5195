import { useCallback, useEffect, useEffectEvent, useState } from 'react';

import { whenConnected } from '@/services/connection';

export const MIN_SEARCH_LENGTH = 2;
const PAUSE_MS = 300;

interface Answer<Found> {
  text: string;
  rows: Found[];
  hasFailed?: boolean;
}

const NO_ANSWER: Answer<never> = { text: '', rows: [] };

/**
 * Searches whenever the typing pauses, and again when the network is back. The last rows stay until the next ones are
 * there.
 */
export function useSearch<Found>(text: string, search: (text: string) => Promise<Found[]>) {
  const [answer, setAnswer] = useState<Answer<Found>>(NO_ANSWER);
  const isLongEnough = text.length >= MIN_SEARCH_LENGTH;
  const ask = useEffectEvent(search);
  if (!isLongEnough && answer !== NO_ANSWER) setAnswer(NO_ANSWER);

  const isSearching = isLongEnough && answer.text !== text;
  useEffect(() => {
    if (!isSearching) return;
    let isOld = false;
    const timer = setTimeout(async () => {
      const next: Answer<Found> = await ask(text).then(
        (rows) => ({ text, rows }),
        () => ({ text, rows: [], hasFailed: true }),
      );
      if (!isOld) setAnswer(next);
    }, PAUSE_MS);
    return () => {
      isOld = true;
      clearTimeout(timer);
    };
  }, [text, isSearching]);

  const { rows, hasFailed = false } = answer;
  const searchAgain = useCallback(() => setAnswer(NO_ANSWER), []);
  useEffect(() => (hasFailed ? whenConnected(searchAgain) : undefined), [hasFailed, searchAgain]);

  return {
    rows,
    isSearching,
    /** Nobody could be asked, which says nothing about what there is. */
    hasFailed: hasFailed && !isSearching,
    searchAgain,
    isNothingFound: isLongEnough && !isSearching && !hasFailed && rows.length === 0,
  };
}
