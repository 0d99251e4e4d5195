import { useEffect, useEffectEvent, useState } from 'react';

import type { SearchPickerItem } from '../../components/searchResult';

export const SHORTEST_SEARCH = 2;
const PAUSE_MS = 300;

interface Answer {
  text: string;
  rows: SearchPickerItem[];
}

const NO_ANSWER: Answer = { text: '', rows: [] };

/** Searches whenever the typing pauses. The last rows stay until the next ones are there. */
export function useSearch(text: string, search: (text: string) => Promise<SearchPickerItem[]>) {
  const [answer, setAnswer] = useState(NO_ANSWER);
  const isLongEnough = text.length >= SHORTEST_SEARCH;
  const ask = useEffectEvent(search);
  if (!isLongEnough && answer !== NO_ANSWER) setAnswer(NO_ANSWER);

  useEffect(() => {
    if (!isLongEnough) return;
    let isOld = false;
    const timer = setTimeout(async () => {
      const rows = await ask(text).catch(() => []);
      if (!isOld) setAnswer({ text, rows });
    }, PAUSE_MS);
    return () => {
      isOld = true;
      clearTimeout(timer);
    };
  }, [text, isLongEnough]);

  return {
    rows: answer.rows,
    isSearching: isLongEnough && answer.text !== text,
  };
}
