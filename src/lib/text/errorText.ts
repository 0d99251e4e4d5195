export const UNREACHABLE_SENTENCE = "Can't reach the server — check your connection and try again.";
/** The code of the data client's errors when no server has answered. */
export const UNREACHABLE_CODE = 'unreachable';

/** Why an administrator who looks at the app as somebody else can't do something. */
export const ONLY_LOOKING_SENTENCE = "You are viewing as somebody else, so you can't change anything.";

/** What people read for the error codes of the database, of the service in front of it and of the data client. */
const DATABASE_SENTENCES: Record<string, string> = {
  '23505': 'That value is already in use.',
  '23503': 'That action references something that no longer exists.',
  '23502': 'A required field is missing.',
  '23514': 'That value is not allowed.',
  '42501': "You don't have permission to do that.",
  '42703': 'Internal error: invalid field reference.',
  '40001': 'The system is busy — please try again.',
  PGRST301: 'Your session expired — please sign in again.',
  PGRST303: 'Your session expired — please sign in again.',
  PGRST204: 'Internal error: invalid field reference.',
  PGRST116: 'Not found.',
  [UNREACHABLE_CODE]: UNREACHABLE_SENTENCE,
  // The database can't be reached, as while it restarts.
  '57P01': UNREACHABLE_SENTENCE,
  PGRST000: UNREACHABLE_SENTENCE,
  PGRST001: UNREACHABLE_SENTENCE,
  PGRST002: UNREACHABLE_SENTENCE,
  PGRST003: UNREACHABLE_SENTENCE,
};

/**
 * Phones and browsers each have their own words for a request that got no answer. "Network" alone isn't enough: a refusal may
 * name an event such as "Networking Night".
 */
const CONNECTION_FAILURE =
  /network ?(request failed|response exceeds|error|connection was lost|is unreachable)|appears to be offline|fetch failed|failed to fetch|unable to resolve host|time(d )?out|aborted|can't reach the server/i;

/**
 * Recognizes messages that libraries and the database write for programmers. A message that begins with a mail address is
 * for people, although it begins with a small letter.
 */
const FOR_PROGRAMMERS =
  /^[{[]|^[a-z](?!\S*@)|\w(Error|Exception)\b|Caused by:|non-2xx|\bJSON\b|\bundefined\b/;

/** One sentence for an alert. An error's own message is never shown. */
export function formatErrorForUser(error: unknown, fallback = 'Something went wrong.'): string {
  if (isOnlyLooking(error)) return ONLY_LOOKING_SENTENCE;
  const { code } = (error ?? {}) as { code?: unknown };
  if (typeof code === 'string' && Object.hasOwn(DATABASE_SENTENCES, code)) return DATABASE_SENTENCES[code]!;
  if (isConnectionFailure(error)) return UNREACHABLE_SENTENCE;
  return fallback;
}

/** As `formatErrorForUser`, but shows the error's own message if it was written for people. */
export function explainError(error: unknown, fallback: string): string {
  const known = formatErrorForUser(error, '');
  if (known) return known;
  const message = messageOf(error);
  if (message && !isProgramFault(error) && !FOR_PROGRAMMERS.test(message)) return message;
  return CONNECTION_FAILURE.test(message) ? UNREACHABLE_SENTENCE : fallback;
}

export const isOnlyLooking = (error: unknown) => messageOf(error).includes(ONLY_LOOKING_SENTENCE);

/** Whether no server has answered. */
export const isUnreachable = (error: unknown) => formatErrorForUser(error, '') === UNREACHABLE_SENTENCE;

function isConnectionFailure(error: unknown): boolean {
  return isError(error) && CONNECTION_FAILURE.test(error.message);
}

function isProgramFault(error: unknown): boolean {
  return isError(error) && ['TypeError', 'SyntaxError', 'RangeError', 'ReferenceError'].includes(error.name);
}

/** An error's message alone. The rest may carry what was sent, which belongs in no log. */
export function messageOf(error: unknown): string {
  return String((error as { message?: unknown } | null)?.message ?? error);
}

/** Also recognizes errors of another JavaScript context, which `instanceof` misses. */
function isError(error: unknown): error is Error {
  return Object.prototype.toString.call(error) === '[object Error]' || error instanceof Error;
}
