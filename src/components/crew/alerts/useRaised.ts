import { useEffect, useState } from 'react';

interface Raised<Content> {
  count: number;
  content: Content;
  /** What was still showing. */
  replaced?: Content;
}

/** What the crew terminal raises last, until it has been shown. A further one counts on. */
export function useRaised<Content>(listen: (show: ((content: Content) => void) | null) => void) {
  const [raised, setRaised] = useState<Raised<Content> | null>(null);
  useEffect(() => {
    listen((content) =>
      setRaised((last) => ({ count: (last?.count ?? 0) + 1, content, replaced: last?.content })),
    );
    return () => listen(null);
  }, [listen]);
  // One that fades out as the next comes ends only itself.
  return { raised, end: () => setRaised((last) => (last === raised ? null : last)) };
}
