/** JSON or a pattern that is nested some thousand times crashes the local back end's PostgreSQL for everybody. */
const MAX_DEPTH = 500;
/** Sixteen megabytes of empty records would take half a gigabyte of memory, and hold up everybody for three seconds. */
const MAX_VALUES = 100_000;

export type JsonRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Parses JSON that a client has sent. Fails if it is invalid, nested too deeply or has too many values. */
export function parseJson(text: string): unknown {
  if (holdsTooMuch(text, true, MAX_VALUES)) throw new SyntaxError('The JSON holds too much');
  return JSON.parse(text);
}

/** Reads a form that a web page or a service has sent. Fails if it has too many fields. */
export function parseForm(text: string): Record<string, string> {
  if (text.split('&', MAX_VALUES + 1).length > MAX_VALUES) throw new SyntaxError('The form holds too much');
  return Object.fromEntries(new URLSearchParams(text));
}

export function nestsTooDeep(value: string, isJson: boolean): boolean {
  return holdsTooMuch(value, isJson, Infinity);
}

function holdsTooMuch(value: string, isJson: boolean, mostValues: number): boolean {
  let depth = 0;
  let values = 0;
  let isQuoted = false;
  for (let place = 0; place < value.length; place++) {
    const character = value[place]!;
    if (isJson && character === '\\') place++;
    else if (isJson && character === '"') isQuoted = !isQuoted;
    else if (isQuoted) continue;
    else if (']})'.includes(character)) depth--;
    else if (character === ',') values++;
    else if ('[{('.includes(character)) {
      depth++;
      values++;
    }
    if (depth > MAX_DEPTH || values > mostValues) return true;
  }
  return false;
}
