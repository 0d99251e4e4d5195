import { askFirst } from '@/services/ask';
import { serverTime } from '@/services/serverClock';

interface Meeting {
  startTime: string | null;
  candidate: string | null;
  message?: string | null;
}

/** Asks whether an applicant missed the interview. Before its time, the recruiter may want to cancel it instead. */
export function askAboutNoShow({ startTime, candidate, message }: Meeting, then: () => void): void {
  const isEarly = startTime !== null && Date.parse(startTime) > serverTime();
  const warning = `The interview hasn't started yet, and ${candidate || 'the candidate'} won't be notified. To call it off, cancel it instead.`;
  askFirst('Mark as no-show?', isEarly ? warning : message || undefined, {
    yes: 'Confirm',
    // A button "Cancel" would seem to cancel the interview.
    no: isEarly ? 'Keep it' : undefined,
    then,
  });
}
