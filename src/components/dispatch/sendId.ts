import { randomUuid } from '@/lib/randomUuid';

const unsent = new Map<string, { content: string; id: string }>();

/**
 * The id under which something new is sent. The same content keeps it until it has arrived, so that trying again after a
 * lost answer makes no second record, also when the form was closed meanwhile: its draft is still there.
 */
export function sendIdOf(draftKey: string) {
  return {
    idFor(content: unknown): string {
      const written = JSON.stringify(content);
      const last = unsent.get(draftKey);
      if (last?.content === written) return last.id;
      const id = randomUuid();
      unsent.set(draftKey, { content: written, id });
      return id;
    },
    hasArrived: () => void unsent.delete(draftKey),
  };
}
