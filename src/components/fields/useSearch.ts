import { useCallback, useEffect, useEffectEvent, useState } from 'react';

import { explainError } from '@/lib/text/errorText';
import { whenConnected } from '@/services/connection';

export const MIN_SEARCH_LENGTH = 2;
const PAUSE_MS = 300;
const TRIED_AGAIN_MS = 5_000;

interface Answer<Found> {
  text: string;
  rows: Found[];
  /** Why there is no answer, in a sentence. */
  failure?: string;
}

const NO_ANSWER: Answer<never> = { text: '', rows: [] };

/**
 * Searches whenever the typing pauses, and again until the server has answered. While the user goes on typing, the last rows
 * stay.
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
        (error) => ({ text, rows: [], failure: explainError(error, 'Check your connection and try again.') }),
      );
      if (!isOld) setAnswer(next);
    }, PAUSE_MS);
    return () => {
      isOld = true;
      clearTimeout(timer);
    };
  }, [text, isSearching]);

  const { rows, failure } = answer;
  const hasFailed = failure !== undefined;
  const searchAgain = useCallback(() => setAnswer(NO_ANSWER), []);
  useEffect(() => (hasFailed ? whenConnected(searchAgain) : undefined), [hasFailed, searchAgain]);
  // The phone may have a network on which the server can't be reached, so the search is repeated. Until it succeeds, it
  // counts as failed.
  useEffect(() => {
    if (!hasFailed) return;
    let isOld = false;
    const timer = setInterval(() => {
      ask(text).then(
        (found) => !isOld && setAnswer({ text, rows: found }),
        () => {},
      );
    }, TRIED_AGAIN_MS);
    return () => {
      isOld = true;
      clearInterval(timer);
    };
  }, [hasFailed, text]);

  return {
    rows,
    isSearching,
    /** The server couldn't be asked, so nobody knows what would be found. */
    hasFailed: hasFailed && !isSearching,
    failure,
    searchAgain,
    isNothingFound: isLongEnough && !isSearching && !hasFailed && rows.length === 0,
  };
}
