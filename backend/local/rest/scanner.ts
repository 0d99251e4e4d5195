import { refusal } from './errors';
import type { Field } from './request';

const MAX_NESTING = 40;

/** Reads a value of the address from left to right. */
export class Scanner {
  #position = 0;
  #depth = 0;

  constructor(
    readonly text: string,
    /** What kind of text this is, for error messages. */
    readonly subject: string,
  ) {}

  get ended(): boolean {
    return this.#position >= this.text.length;
  }

  match(pattern: RegExp): RegExpExecArray | null {
    const sticky = new RegExp(pattern.source, `${pattern.flags}y`);
    sticky.lastIndex = this.#position;
    const found = sticky.exec(this.text);
    if (found) this.#position = sticky.lastIndex;
    return found;
  }

  take(token: string): boolean {
    if (!this.text.startsWith(token, this.#position)) return false;
    this.#position += token.length;
    return true;
  }

  expect(token: string): void {
    if (!this.take(token)) this.fail(`"${token}"`);
  }

  expectEnd(): void {
    if (!this.ended) this.fail('end of input');
  }

  rest(): string {
    const rest = this.text.slice(this.#position);
    this.#position = this.text.length;
    return rest;
  }

  /** Reads one or more items, with commas between them. */
  list<Item>(item: () => Item): Item[] {
    if (++this.#depth > MAX_NESTING) this.fail('fewer brackets');
    const items = [item()];
    while (this.take(',')) items.push(item());
    this.#depth--;
    return items;
  }

  name(): string {
    const quoted = this.quoted();
    if (quoted !== null) return quoted;
    const plain = this.match(/(?:[\p{L}\p{N}_ $]|-(?!>))+/u)?.[0];
    return plain ?? this.fail('field name');
  }

  quoted(): string | null {
    const found = this.match(/"((?:[^"\\]|\\.)*)"/su);
    return found ? found[1]!.replace(/\\(.)/gsu, '$1') : null;
  }

  field(name = this.name()): Field {
    const path: Field['path'] = [];
    for (let arrow; (arrow = this.match(/->>?/));) {
      if (path.length === MAX_NESTING) this.fail('fewer arrows');
      path.push({ key: this.name(), asText: arrow[0] === '->>' });
    }
    return { name, path };
  }

  fail(expected: string): never {
    const next = this.ended
      ? 'end of input'
      : JSON.stringify(String.fromCodePoint(this.text.codePointAt(this.#position)!));
    throw refusal(
      400,
      'PGRST100',
      `"failed to parse ${this.subject} (${this.text})" (line 1, column ${this.#position + 1})`,
      { details: `unexpected ${next} expecting ${expected}` },
    );
  }
}
