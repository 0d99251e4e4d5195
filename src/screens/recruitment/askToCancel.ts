import { askFirst } from '@/services/ask';

/** Asks whether an interview is to be cancelled, and says who tells the applicant. */
export function askToCancel(called: string, email: string | null, then: () => void): void {
  const message = email?.trim()
    ? `${called} will be notified and the slot reopens.`
    : 'There is no email address: please call them.';
  askFirst('Cancel this interview?', message, {
    yes: 'Cancel interview',
    no: 'Keep it',
    isDestructive: true,
    then,
  });
}
