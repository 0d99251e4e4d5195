export interface RejectReason {
  id: string;
  /** What the provider is told. */
  title: string;
  /** What the reviewer reads below the title. */
  sub: string;
}

export const REJECT_REASONS: readonly RejectReason[] = [
  { id: 'incorrect-duration', title: 'Incorrect duration', sub: "Time logged doesn't match actual work" },
  { id: 'wrong-activity', title: 'Wrong activity type', sub: 'Phone call logged as shift, etc.' },
  { id: 'duplicate', title: 'Duplicate entry', sub: 'Same time appears in another entry' },
  { id: 'needs-revision', title: 'Needs revision', sub: 'Ask provider to update and resubmit' },
  { id: 'not-billable', title: 'Not billable', sub: 'Personal or non-work activity' },
  { id: 'other', title: 'Other', sub: 'General rejection — provider will be notified' },
];
