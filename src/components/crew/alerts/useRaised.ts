import { useEffect, useState } from 'react';

interface Raised<Content> {
  count: number;
  content: Content;
  /** The alert that was still showing when this one was raised. */
  replaced?: Content;
}

/** The latest alert, until it has been shown. `count` tells it from the alert that it replaced. */
export function useRaised<Content>(listen: (show: ((content: Content) => void) | null) => void) {
  const [raised, setRaised] = useState<Raised<Content> | null>(null);
  useEffect(() => {
    listen((content) =>
      setRaised((last) => ({ count: (last?.count ?? 0) + 1, content, replaced: last?.content })),
    );
    return () => listen(null);
  }, [listen]);
  // An alert that is still fading out when the next one comes must not end the next one.
  return { raised, end: () => setRaised((last) => (last === raised ? null : last)) };
}
