export type Outcome = Record<string, unknown>;

/** What a procedure or a server function answered. Fails if it has refused. */
export function outcomeOf(answer: unknown, fallback: string): Outcome {
  const { ok, error, ...outcome } = (answer ?? {}) as { ok?: unknown; error?: { message?: string } | null };
  if (ok !== true) throw new Error(error?.message || fallback);
  return outcome;
}

/** For arguments that may be null. They are sent all the same, but the generated types only allow to leave them out. */
export function sendNull<Value>(value: Value | null | undefined): Value {
  return (value ?? null) as Value;
}
