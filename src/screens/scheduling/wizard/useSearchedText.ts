import { useEffect, useState } from 'react';

const PAUSE_MS = 400;

/** What has been typed, once the typing pauses. An emptied field counts at once. */
export function useSearchedText(typed: string): string {
  const text = typed.trim();
  const [searched, setSearched] = useState(text);
  if (text === '' && searched !== '') setSearched('');
  useEffect(() => {
    const timer = setTimeout(() => setSearched(text), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [text]);
  return searched;
}
