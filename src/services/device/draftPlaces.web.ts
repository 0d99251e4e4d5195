const MOST_TABS = 20;
const ENDING = / #\d+$/;

type ListKept = () => Promise<readonly string[]>;

const places = new Map<string, Promise<string>>();
/** Functions that release the names which this tab holds. */
const held: (() => void)[] = [];

/**
 * Under which name this tab stores a draft. As long as the tab is open, the name is its own, so that two tabs don't
 * overwrite each other's draft. What a closed tab has left is taken up by the next tab that asks.
 */
export function placeOf(key: string, listKept: ListKept): Promise<string> {
  const place = places.get(key) ?? findFree(key, listKept);
  places.set(key, place);
  return place;
}

/** Releases all names at a sign-out: the writer may go on in another tab. */
export async function leavePlaces(): Promise<void> {
  places.clear();
  held.splice(0).forEach((leave) => leave());
}

export const keyAt = (place: string): string => place.replace(ENDING, '');

async function findFree(key: string, listKept: ListKept): Promise<string> {
  // Pages without a secure connection have no locks, so their tabs share one name.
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
      // The browser also releases the lock when the page is closed.
      return lock && new Promise<void>((leave) => held.push(leave));
    });
  });
}
