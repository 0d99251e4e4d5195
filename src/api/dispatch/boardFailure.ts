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
/** The database has refused a status or a link between a unit and its call. */
const REFUSED = '23514';

interface Failures {
  title: string;
  /** Where the database's refusal has a reason of its own. */
  refused?: { title?: string; message: string };
  /** Whether the reason is told, such as a lost connection. */
  isExplained?: boolean;
  isStale?: boolean;
}

/**
 * Does the work, which can be done twice, and turns what goes wrong into words for the dispatcher. The work hears whether it
 * is done again because no answer came.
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

/** What a unit must still be: its crew may have gone on since, and stays there. */
export const asSeen = ({ status, status_changed_at }: CadUnitRow) =>
  status_changed_at ? { status, status_changed_at } : { status };

export const unitWentOn = (callSign: string | null) =>
  new BoardFailure('Not saved', `The status of ${callSign} has since changed. Refreshing the board.`, true);

export const unitChanged = (callSign: string | null) =>
  new BoardFailure('Unit changed', `A colleague has since changed ${callSign}. Refreshing the board.`, true);

/** Somebody else was faster. */
export const unitMoved = (callSign: string | null) =>
  new BoardFailure('Unit moved', `${callSign} is no longer on the call you saw. Refreshing the board.`, true);

export const callSignTaken = (callSign: string) =>
  new BoardFailure('Unit ID taken', `This event already has a unit called ${callSign.trim()}.`);
