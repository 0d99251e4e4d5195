export type Outcome = Record<string, unknown>;

/** What a procedure or a server function answered. Fails with its own words when it says no. */
export function outcomeOf(answer: unknown, fallback: string): Outcome {
  const { ok, error, ...outcome } = (answer ?? {}) as { ok?: unknown; error?: { message?: string } | null };
  if (ok !== true) throw new Error(error?.message || fallback);
  return outcome;
}

/** Every argument is sent, also those that are null: the generated types know them only as left out. */
export function sendNull<Value>(value: Value | null | undefined): Value {
  return (value ?? null) as Value;
}
