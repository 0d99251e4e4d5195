/** A mail address that may break before its "@" or after a dot where it doesn't fit on one line. */
export const foldable = (address: string) => address.replace(/@|(?<=\.)/g, '\u200B$&');
