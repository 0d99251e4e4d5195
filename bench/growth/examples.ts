/** What the measured screens show, as `data/080_examples.sql` picks it. */
export interface Examples {
  /** It runs now, with 400 shifts. */
  festival: string;
  festival_row: string;
  venue: string;
  /** Works there at this moment. */
  medic: string;
  medic_email: string;
  medic_shift: string;
  /** At the next festival. */
  open_shift: string;
  open_shift_row: string;
  /** Its provider can't come. */
  offered_shift: string;
  timesheet: string;
  own_chart: string;
  other_chart: string;
  archived_chart: string;
  /** Everybody is in it. */
  channel: string;
  conversation: string;
  call: string;
  unit: string;
  tent: string;
  task: string;
  booking: string;
}
