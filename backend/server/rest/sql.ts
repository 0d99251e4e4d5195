import { refusal } from './errors';

/** The embedded Postgres loses its way in values that are nested some thousand times. */
const DEEPEST_VALUE = 500;

/** The values of one statement. Each becomes a text parameter, which the SQL casts to what it needs. */
export class Values {
  readonly list: (string | null)[] = [];

  /** The SQL that stands for this value as a value of this type, which must come from the catalogue. */
  add(value: string, type = 'text'): string {
    if (isNestedTooDeeply(value)) throw refusal(400, '54001', 'stack depth limit exceeded');
    const text = `$${this.list.push(value)}::text`;
    return type === 'text' ? text : `(${text})::${type}`;
  }
}

function isNestedTooDeeply(value: string): boolean {
  let depth = 0;
  let isQuoted = false;
  for (let place = 0; place < value.length && depth <= DEEPEST_VALUE; place++) {
    const character = value[place]!;
    if (character === '\\') place++;
    else if (character === '"') isQuoted = !isQuoted;
    else if (isQuoted) continue;
    else if ('[{('.includes(character)) depth++;
    else if (']})'.includes(character)) depth--;
  }
  return depth > DEEPEST_VALUE;
}

export function quote(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}

export function publicName(name: string): string {
  return `"public".${quote(name)}`;
}

export function arrayLiteral(values: string[]): string {
  return `{${values.map((value) => `"${value.replace(/["\\]/g, '\\$&')}"`).join(',')}}`;
}
