type ListKept = () => Promise<readonly string[]>;

/** Under which name a draft is stored. On a phone that is its own key, since the app is open only once. */
export const placeOf = async (key: string, _listKept: ListKept): Promise<string> => key;

/** The key of the draft that is stored under this name. */
export const keyAt = (place: string): string => place;

export async function leavePlaces(): Promise<void> {}
