/** A legacy id for a record that begins on this phone. A form makes one and keeps it, so that sending again adds nothing. */
export function newLocalId(kind: 'event' | 'shift' | 'unit' | 'facility' | 'loc' | 'venue'): string {
  const letters = Array.from({ length: 6 }, () => Math.floor(Math.random() * 36).toString(36));
  return `local_${kind}_${Date.now()}_${letters.join('')}`;
}
