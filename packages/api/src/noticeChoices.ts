/** How people are notified of decisions about their shifts and bids, until they choose otherwise. */
export const DEFAULT_MEDIA = {
  assigned: { in_app: true, push: true, email: true },
  not_selected: { in_app: true, push: true, email: true },
  declined: { in_app: true, push: true, email: false },
  rescheduled: { in_app: true, push: true, email: false },
};

export type ShiftOutcome = keyof typeof DEFAULT_MEDIA;

/** Which choice applies to a notice, by its type. For notices of other types, people can't choose the media. */
export const NOTICE_CHOICES = {
  shift_assigned: 'assigned',
  bid_not_selected: 'not_selected',
  bid_declined: 'declined',
  bid_rescheduled: 'rescheduled',
} as const satisfies Record<string, ShiftOutcome>;

export type NoticeChoices = typeof NOTICE_CHOICES;
