/** A moment so many hours from now; before now, with a negative number. */
export const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();
