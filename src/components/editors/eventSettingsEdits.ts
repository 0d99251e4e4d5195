/** What editors changed of an event's settings, by column, until the settings screen saves it. */
const edits = new Map<string, unknown>();

export function queueEventSettingsEdit(field: string, value: unknown): void {
  edits.set(field, value);
}

/** Takes all that waits. */
export function consumeEventSettingsEdits(): Record<string, unknown> {
  const waiting = Object.fromEntries(edits);
  edits.clear();
  return waiting;
}
