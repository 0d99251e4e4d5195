import { explainError } from '@/lib/text/errorText';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';

import type { CadUnitRow } from './board';

/** What a dispatcher is told when something couldn't be done. */
export class BoardFailure extends Error {
  override name = 'BoardFailure';

  constructor(
    readonly title: string,
    message: string,
    /** The board shows something that has changed meanwhile. */
    readonly isStale = false,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

const TRY_AGAIN = 'Please try again.';
/** The database's code when it refuses a status, or a link between a unit and its call. */
const REFUSED = '23514';

interface Failures {
  title: string;
  /** What the dispatcher is told if the database refuses the change. */
  refused?: { title?: string; message: string };
  /** Whether the dispatcher is told the reason, such as a lost connection. */
  isExplained?: boolean;
  isStale?: boolean;
}

/**
 * Does the work, and turns a failure into words for the dispatcher. The work is repeated if no answer came, so it must be
 * possible to do it twice. `isAgain` tells it that it is being repeated.
 */
export async function orTell<Result>(
  { title, refused, isExplained, isStale }: Failures,
  work: (isAgain: boolean) => Promise<Result>,
): Promise<Result> {
  try {
    return await sendAgainIfLost(work);
  } catch (cause) {
    if (cause instanceof BoardFailure) throw cause;
    if (refused && (cause as { code?: unknown }).code === REFUSED) {
      throw new BoardFailure(refused.title ?? title, refused.message, true, { cause });
    }
    const message = isExplained ? explainError(cause, TRY_AGAIN) : TRY_AGAIN;
    throw new BoardFailure(title, message, isStale, { cause });
  }
}

/** The status that a unit must still have to be changed. If its crew has gone on since, the crew's status stays. */
export const asSeen = ({ status, status_changed_at }: CadUnitRow) =>
  status_changed_at ? { status, status_changed_at } : { status };

export const unitWentOn = (callSign: string | null) =>
  new BoardFailure('Not saved', `The status of ${callSign} has since changed. Refreshing the board.`, true);

export const unitChanged = (callSign: string | null) =>
  new BoardFailure('Unit changed', `A colleague has since changed ${callSign}. Refreshing the board.`, true);

export const unitMoved = (callSign: string | null) =>
  new BoardFailure('Unit moved', `${callSign} is no longer on the call you saw. Refreshing the board.`, true);

export const callSignTaken = (callSign: string) =>
  new BoardFailure('Unit ID taken', `This event already has a unit called ${callSign.trim()}.`);
