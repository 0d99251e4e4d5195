type ListKept = () => Promise<readonly string[]>;

/** Where the draft of this name is kept: on a phone the app is open once. */
export const placeOf = async (key: string, _listKept: ListKept): Promise<string> => key;

/** The name of the draft that is kept there. */
export const keyAt = (place: string): string => place;

export async function leavePlaces(): Promise<void> {}
