/** The records that the measured screens show, as `data/080_examples.sql` picks them. */
export interface Examples {
  /** A festival that runs now, with 400 shifts. */
  festival: string;
  festival_row: string;
  venue: string;
  /** Somebody who treats patients at the festival now. */
  medic: string;
  medic_email: string;
  medic_shift: string;
  /** An open shift at the next festival. */
  open_shift: string;
  open_shift_row: string;
  /** A shift whose provider can't come and looks for somebody to cover it. */
  offered_shift: string;
  timesheet: string;
  own_chart: string;
  other_chart: string;
  archived_chart: string;
  /** A channel that everybody is in. */
  channel: string;
  conversation: string;
  call: string;
  unit: string;
  tent: string;
  task: string;
  booking: string;
}
