import { useRef } from 'react';

import { randomUuid } from '../../lib/randomUuid';

/**
 * The id under which something new is sent. The same content keeps it until it has arrived, so that trying again after a
 * lost answer makes no second record.
 */
export function useSendId() {
  const last = useRef({ content: '', id: '' });
  return {
    idFor(content: unknown): string {
      const written = JSON.stringify(content);
      if (last.current.content !== written) last.current = { content: written, id: randomUuid() };
      return last.current.id;
    },
    hasArrived: () => void (last.current = { content: '', id: '' }),
  };
}
