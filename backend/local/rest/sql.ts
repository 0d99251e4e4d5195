import { nestsTooDeep } from '../../server/json';
import { refusal } from './errors';

/** The values of one statement. Each becomes a text parameter, which the SQL casts to what it needs. */
export class Values {
  readonly list: (string | null)[] = [];

  /** Adds a value, and returns the SQL that stands for it. The type must come from the catalogue. */
  add(value: string, type = 'text'): string {
    checkNesting(value, false);
    return this.#cast(value, type);
  }

  addJson(text: string, type = 'jsonb'): string {
    checkNesting(text, true);
    return this.#cast(text, type);
  }

  #cast(value: string, type: string): string {
    const text = `$${this.list.push(value)}::text`;
    return type === 'text' ? text : `(${text})::${type}`;
  }
}

function checkNesting(value: string, isJson: boolean): void {
  if (nestsTooDeep(value, isJson)) throw refusal(400, '54001', 'stack depth limit exceeded');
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
