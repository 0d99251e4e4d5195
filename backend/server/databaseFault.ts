/** An error that PostgreSQL itself has reported. */
export interface DatabaseFault extends Error {
  code: string;
  detail?: string;
  hint?: string;
}

export function isDatabaseFault(error: unknown): error is DatabaseFault {
  return error instanceof Error && 'code' in error && /^[0-9A-Z]{5}$/.test(String(error.code));
}
