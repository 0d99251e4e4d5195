import { useEffect, useState } from 'react';

/** The text as it stood when somebody last paused typing; an emptied search counts at once. */
export function useSearchPause(text: string, pauseMs = 300): string {
  const [searched, setSearched] = useState(text);
  useEffect(() => {
    const timer = setTimeout(() => setSearched(text), text ? pauseMs : 0);
    return () => clearTimeout(timer);
  }, [text, pauseMs]);
  return searched.trim();
}
