import { ask } from '../ask';
import { isUnanswered, sendAgainIfLost } from './lostAnswer';
import { besideDrafts } from './drafts';
import { getDataClient } from '../supabaseData';

/** A new record that went out, until its answer is there. */
export interface Sent {
  id: string;
  /** What went out under it. */
  words?: string;
  /**
   * Until something is touched, whoever sends again means the same record: it keeps its id, and there is one. Touched, left
   * or refused since, it is in doubt: has it arrived, its writer is asked whether this is the next one.
   */
  is: 'on its way' | 'unanswered' | 'in doubt';
}

export type Happening = Omit<Sent, 'is'> | 'unanswered' | 'touched' | 'left' | 'refused' | 'arrived';

/** Null is what is only written yet, and what has arrived: what goes out next gets an id of its own. */
export function whatBecameOf(sent: Sent | null, happened: Happening): Sent | null {
  if (typeof happened === 'object') return { ...happened, is: 'on its way' };
  if (sent === null || happened === 'arrived') return null;
  if (happened === 'unanswered') return sent.is === 'on its way' ? { ...sent, is: 'unanswered' } : sent;
  return { ...sent, is: 'in doubt' };
}

/** The id under which these words go out. Null when they only correct what has arrived. */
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
    // A project may not know this question yet.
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

/** Each time the app runs, the pictures in it lie at another address. */
const isSameText = (one = '', other: string) => withoutPlaces(one) === withoutPlaces(other);
const withoutPlaces = (words: string) => words.replace(/"uri":"(?:[^"\\]|\\.)*"/g, '');

/** What went out and has no answer yet, also after the end of the app. */
export const newRecordIds = {
  async find(key: string): Promise<Sent | null> {
    const last = await besideDrafts.read(key);
    return last ? whatBecameOf(JSON.parse(last) as Sent, 'left') : null;
  },
  keep: (key: string, sent: Omit<Sent, 'is'>) => besideDrafts.keep(key, JSON.stringify(sent)),
  /** See `idFor`. */
  async take(key: string, words: string, makeId: () => string): Promise<string | null> {
    const id = await idFor(words, await newRecordIds.find(key), makeId);
    if (id !== null) await newRecordIds.keep(key, { id, words });
    return id;
  },
  hasArrived: besideDrafts.drop,
};
