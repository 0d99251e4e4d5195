/*
 * Turns the logged events of an application into one line of text each, and hands out the full
 * note where that line cuts it short. Payloads are untyped, so values are checked to be strings
 * before use, and an event type without wording of its own still gives a readable line.
 */
import { shorten } from '@/lib/text/shorten';

/** Something that happened to an application. */
export interface CandidateActivity {
  id: string;
  eventType: string;
  payload: Record<string, unknown> | null;
  /** Null if no colleague is on record. */
  actorName: string | null;
  createdAt: string;
}

const OUTCOMES: Partial<Record<string, string>> = {
  ready_for_onboard: 'Ready for Onboard',
  rejected: 'Rejected',
  undecided: 'No decision yet',
};

const TEXTS: Partial<Record<string, string>> = {
  email_sent: 'Email sent',
  interview_booked: 'Interview booked',
  interview_rescheduled: 'Interview rescheduled',
  onboarded: 'Staff account created',
  attachment_uploaded: 'Attachment uploaded',
};

/** In one line. */
export function describeActivity({
  eventType,
  payload,
}: Pick<CandidateActivity, 'eventType' | 'payload'>): string {
  // Missing or non-text values become an empty text, which the callers below treat as absent.
  const told = (name: string) => {
    const value = payload?.[name];
    return typeof value === 'string' ? value : '';
  };
  // Drops the sign along with an empty text, so no dangling dash or colon remains.
  const after = (sign: string, text: string) => text && sign + text;
  switch (eventType) {
    case 'status_change':
      return describeStatusChange(told);
    case 'note_added': {
      const preview = typeof payload?.note_preview === 'string' ? payload.note_preview : told('text');
      return preview ? `Note: ${shorten(preview, 80)}` : 'Note added';
    }
    case 'interview_cancelled':
      return `Interview cancelled${after(' — ', told('reason'))}`;
    case 'interview_completed':
      // The outcome "rejected" with the note "Late" gives "Interview completed: Rejected — Late".
      // An unknown outcome is left out.
      return `Interview completed${after(': ', OUTCOMES[told('outcome')] ?? '')}${after(' — ', shorten(told('note_preview'), 60))}`;
    case 'candidate_created':
      return `Application received${told('source') && ` (${told('source')})`}`;
    default:
      // An unlisted type such as "file_removed" reads "file removed".
      return TEXTS[eventType] ?? eventType.replace(/_/g, ' ');
  }
}

function describeStatusChange(told: (name: string) => string): string {
  // Needs both statuses; with only one of them the interview's status decides.
  if (told('from_status') && told('to_status'))
    return `Status: ${told('from_status')} → ${told('to_status')}`;
  if (told('interview_status') === 'no_show') return 'Interview marked no-show';
  return told('interview_status') === 'completed' ? 'Interview marked completed' : 'Status changed';
}

/** The whole note, if `describeActivity` shows only its beginning. */
export function wholeNote({ eventType, payload }: CandidateActivity): string | null {
  // The lengths must match those in `describeActivity`, or a shortened note would pass for a whole
  // one.
  const [name, most] = eventType === 'note_added' ? ['text', 80] : ['note_preview', 60];
  const note = payload?.[name];
  return typeof note === 'string' && shorten(note, most) !== note ? note : null;
}
