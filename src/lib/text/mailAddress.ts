/** A mail address that breaks only before its "@" or after a dot where it doesn't fit on one line. */
export const foldable = (address: string) => address.replace(/@|(?<=\.)/g, '\u200B$&');
