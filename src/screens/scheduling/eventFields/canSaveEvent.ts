import { showAlert } from '@/services/alert';

interface EnteredEvent {
  eventName: string;
  /** The venue's time zone. */
  timeZone: string | null;
  startDate: string;
  endDate: string;
}

/** Whether an event can be saved. If not, this tells the user what is wrong. */
export function canSaveEvent(event: EnteredEvent): boolean {
  const problem = problemOf(event);
  if (problem) showAlert(...problem);
  return problem === null;
}

function problemOf({ eventName, timeZone, startDate, endDate }: EnteredEvent): [string, string] | null {
  if (!eventName) return ['Missing event name', 'Please give the event a name.'];
  if (!timeZone) {
    return [
      'Missing timezone',
      'Pick a venue with a valid state so we can save times in the event timezone.',
    ];
  }
  return endDate <= startDate ? ['Check dates', 'End must be after start.'] : null;
}
