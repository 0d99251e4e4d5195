import { ask } from '../ask';
import { isUnanswered, sendAgainIfLost } from './lostAnswer';
import { besideDrafts } from './drafts';
import { getDataClient } from '../supabaseData';

/** A new record that was sent and has no answer yet. */
export interface Sent {
  id: string;
  /** What the form said when it was sent. */
  words?: string;
  /**
   * While the form stays untouched, sending again means the same record, which keeps its id. Once the form was changed or
   * left, or the record refused, the record is in doubt: if it has arrived, its writer is asked whether this is another one.
   */
  is: 'on its way' | 'unanswered' | 'in doubt';
}

export type Happening = Omit<Sent, 'is'> | 'unanswered' | 'touched' | 'left' | 'refused' | 'arrived';

/**
 * The state of a new record after this event. Null if none was sent or it has arrived: the next one gets an id of its own.
 */
export function whatBecameOf(sent: Sent | null, happened: Happening): Sent | null {
  if (typeof happened === 'object') return { ...happened, is: 'on its way' };
  if (sent === null || happened === 'arrived') return null;
  if (happened === 'unanswered') return sent.is === 'on its way' ? { ...sent, is: 'unanswered' } : sent;
  return { ...sent, is: 'in doubt' };
}

/**
 * The id under which to send these words. Null if an earlier version has arrived and the user doesn't want a second record.
 */
export async function idFor(words = '', sent: Sent | null, makeId: () => string): Promise<string | null> {
  if (!sent) return makeId();
  const isSame = isSameText(sent.words, words);
  if (isSame && sent.is !== 'in doubt') return sent.id;
  const isAnother = (await hasArrived(sent.id)) ? await askForAnother(isSame) : !isSame;
  if (isAnother) return makeId();
  return isSame ? sent.id : null;
}

async function hasArrived(id: string): Promise<boolean> {
  try {
    return (await sendAgainIfLost(() => getDataClient().rpc('has_arrived', { id }).throwOnError())).data;
  } catch (failure) {
    if (isUnanswered(failure)) throw failure;
    // A hosted project may not have this function yet.
    return false;
  }
}

const askForAnother = (isSame: boolean) =>
  ask(
    'Earlier entry saved',
    isSame
      ? 'An identical entry was already saved. Is this another one?'
      : "Your earlier entry was saved, but this one wasn't. Add it as a new entry, or open the saved one to correct it.",
    { yes: 'Add another', no: isSame ? "It's the same" : 'Keep editing' },
  );

/** Compares two texts without the addresses of their pictures, which change each time the app starts. */
const isSameText = (one = '', other: string) => withoutPlaces(one) === withoutPlaces(other);
const withoutPlaces = (words: string) => words.replace(/"uri":"(?:[^"\\]|\\.)*"/g, '');

/** Keeps on the phone which new record was sent without an answer, also when the app is closed. */
export const newRecordIds = {
  async find(key: string): Promise<Sent | null> {
    const last = await besideDrafts.read(key);
    return last ? whatBecameOf(JSON.parse(last) as Sent, 'left') : null;
  },
  keep: (key: string, sent: Omit<Sent, 'is'>) => besideDrafts.keep(key, JSON.stringify(sent)),
  /** Finds the id as `idFor` does, and keeps it. */
  async take(key: string, words: string, makeId: () => string): Promise<string | null> {
    const id = await idFor(words, await newRecordIds.find(key), makeId);
    if (id !== null) await newRecordIds.keep(key, { id, words });
    return id;
  },
  hasArrived: besideDrafts.drop,
};
