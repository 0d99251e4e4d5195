import { useEffect, useEffectEvent, useState } from 'react';

export const SHORTEST_SEARCH = 2;
const PAUSE_MS = 300;

interface Answer<Found> {
  text: string;
  rows: Found[];
}

const NO_ANSWER: Answer<never> = { text: '', rows: [] };

/** Searches whenever the typing pauses. The last rows stay until the next ones are there. */
export function useSearch<Found>(text: string, search: (text: string) => Promise<Found[]>) {
  const [answer, setAnswer] = useState<Answer<Found>>(NO_ANSWER);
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

  const { rows } = answer;
  const isSearching = isLongEnough && answer.text !== text;
  return { rows, isSearching, isNothingFound: isLongEnough && !isSearching && rows.length === 0 };
}
