import { refusal } from './errors';
import { parseFilter, parseGroup, parseOrder } from './parseFilter';
import { parseSelect } from './parseSelect';
import type { EmbedItem, Query } from './request';
import { Scanner } from './scanner';

/** These parameters are read elsewhere and aren't filters. `apikey` is for the gateway. */
const NOT_IN_QUERY = new Set(['select', 'columns', 'on_conflict', 'apikey']);

export function parseQuery(parameters: Iterable<[string, string]>): Query {
  const entries = [...parameters];
  const query = parseSelect(entries.find(([name]) => name === 'select')?.[1] ?? '*');
  for (const [name, value] of entries) {
    if (!NOT_IN_QUERY.has(name)) apply(query, name, value);
  }
  return query;
}

/** `venue.name=eq.Arena` speaks of the embedded table, as do `venue.order`, `venue.limit` and `venue.or`. */
function apply(root: Query, name: string, value: string): void {
  const scanner = new Scanner(name, 'tree path');
  const path = [scanner.name()];
  while (scanner.take('.')) path.push(scanner.name());
  const field = scanner.field(path.pop()!);
  scanner.expectEnd();

  const group = field.path.length === 0 && (field.name === 'and' || field.name === 'or') ? field.name : null;
  const negated = group !== null && path.at(-1) === 'not';
  if (negated) path.pop();

  const query = path.reduce(embeddedQuery, root);
  if (group) query.conditions.push(parseGroup(group, negated, value));
  else if (field.name === 'order') query.order.push(...parseOrder(value));
  else if (field.name === 'limit') query.limit = rowNumber(value, 'Limit');
  else if (field.name === 'offset') query.offset = rowNumber(value, 'Offset');
  else query.conditions.push(parseFilter(field, value));
}

function embeddedQuery(query: Query, name: string): Query {
  const embed = findEmbed(query, name);
  if (!embed) throw notEmbedded(name);
  return embed.query;
}

function findEmbed(query: Query, name: string): EmbedItem | undefined {
  const embeds = query.select.filter((item) => item.kind === 'embed');
  return embeds.find(({ alias }) => alias === name) ?? embeds.find(({ target }) => target === name);
}

export function notEmbedded(name: string) {
  return refusal(400, 'PGRST108', `'${name}' is not an embedded resource in this request`, {
    hint: `Verify that '${name}' is included in the 'select' query parameter.`,
  });
}

function rowNumber(text: string, what: string): number {
  if (/^\d{1,15}$/.test(text)) return Number(text);
  if (/^-\d+$/.test(text)) {
    throw refusal(416, 'PGRST103', 'Requested range not satisfiable', {
      details: `${what} should be greater than or equal to zero.`,
    });
  }
  return new Scanner(text, what.toLowerCase()).fail('a number of rows');
}

/** Reads lists of names such as `"first name",email`. */
export function parseNames(text: string, subject: string): string[] {
  if (text === '') return [];
  const scanner = new Scanner(text, subject);
  const names = scanner.list(() => scanner.name());
  scanner.expectEnd();
  return names;
}
