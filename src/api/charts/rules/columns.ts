/** Fields by the names of their columns: `heartRate` is stored as `heart_rate`. */
export function columnsOf(fields: object): Record<string, never> {
  return Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [
      name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`),
      value as never,
    ]),
  );
}
