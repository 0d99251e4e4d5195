import { askFirst } from '@/services/ask';
import { serverTime } from '@/services/serverClock';

interface Meeting {
  startTime: string | null;
  candidate: string | null;
  message?: string | null;
}

/** Asks whether an applicant didn't come. Before the interview's time it may be meant to call it off. */
export function askAboutNoShow({ startTime, candidate, message }: Meeting, then: () => void): void {
  const isEarly = startTime !== null && Date.parse(startTime) > serverTime();
  const warning = `The interview hasn't started yet, and ${candidate || 'the candidate'} won't be notified. To call it off, cancel it instead.`;
  askFirst('Mark as no-show?', isEarly ? warning : message || undefined, {
    yes: 'Confirm',
    // "Cancel" would seem to call it off.
    no: isEarly ? 'Keep it' : undefined,
    then,
  });
}
