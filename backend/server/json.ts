/** JSON or a pattern that is nested some thousand times crashes the embedded PostgreSQL, also for everybody else. */
const MAX_DEPTH = 500;

export type JsonRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Parses JSON that a client has sent. Fails if it is invalid or nested too deeply. */
export function parseJson(text: string): unknown {
  if (nestsTooDeep(text, true)) throw new SyntaxError('The JSON is nested too deep');
  return JSON.parse(text);
}

export function nestsTooDeep(value: string, isJson: boolean): boolean {
  let depth = 0;
  let isQuoted = false;
  for (let place = 0; place < value.length; place++) {
    const character = value[place]!;
    if (isJson && character === '\\') place++;
    else if (isJson && character === '"') isQuoted = !isQuoted;
    else if (isQuoted) continue;
    else if ('[{('.includes(character)) depth++;
    else if (']})'.includes(character)) depth--;
    if (depth > MAX_DEPTH) return true;
  }
  return false;
}
