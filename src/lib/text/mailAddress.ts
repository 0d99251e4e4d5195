/** As it shows where room is short: the next line begins at its "@" or after a dot, and not within a word. */
export const foldable = (address: string) => address.replace(/@|(?<=\.)/g, '\u200B$&');
