const MOST_TABS = 20;
const ENDING = / #\d+$/;

type ListKept = () => Promise<readonly string[]>;

const places = new Map<string, Promise<string>>();
/** Each gives a place back. */
const held: (() => void)[] = [];

/**
 * Where this tab keeps the draft of this name, for as long as it is open: what is written in another tab would replace it.
 * What a closed tab has left is taken up by the next one that asks.
 */
export function placeOf(key: string, listKept: ListKept): Promise<string> {
  const place = places.get(key) ?? findFree(key, listKept);
  places.set(key, place);
  return place;
}

/** For a sign-out: its writer may go on in another tab. */
export async function leavePlaces(): Promise<void> {
  places.clear();
  held.splice(0).forEach((leave) => leave());
}

export const keyAt = (place: string): string => place.replace(ENDING, '');

async function findFree(key: string, listKept: ListKept): Promise<string> {
  // Pages from an unsafe address can't ask for a place of their own.
  if (!navigator.locks) return key;
  const kept = (await listKept()).filter((place) => keyAt(place) === key).sort();
  const others = Array.from({ length: MOST_TABS }, (_, tab) => `${key} #${tab + 2}`);
  for (const place of [...kept, key, ...others]) if (await take(place)) return place;
  return key;
}

function take(place: string): Promise<boolean> {
  return new Promise((tell) => {
    void navigator.locks.request(`draft ${place}`, { ifAvailable: true }, (lock) => {
      tell(lock !== null);
      // The end of the page gives it back too.
      return lock && new Promise<void>((leave) => held.push(leave));
    });
  });
}
