import type { Aggregate, ColumnItem, EmbedItem, Query } from './request';
import { Scanner } from './scanner';

export function parseSelect(text: string): Query {
  const scanner = new Scanner(text, 'select parameter');
  const query = scanner.ended ? emptyQuery([{ kind: 'all' }]) : emptyQuery(scanner.list(() => item(scanner)));
  scanner.expectEnd();
  return query;
}

function emptyQuery(select: Query['select']): Query {
  return { select, conditions: [], order: [], limit: null, offset: 0 };
}

function item(scanner: Scanner): Query['select'][number] {
  if (scanner.take('*')) return { kind: 'all' };
  if (scanner.take('...')) return embed(scanner, scanner.name(), null, true);

  let name = scanner.name();
  let alias = null;
  if (scanner.match(/:(?!:)/)) [alias, name] = [name, scanner.name()];
  if (name === 'count' && scanner.take('()')) return column(scanner, null, alias, 'count');
  if (scanner.match(/(?=[!(])/)) return embed(scanner, name, alias, false);
  return column(scanner, name, alias, null);
}

function column(
  scanner: Scanner,
  name: string | null,
  alias: string | null,
  counting: Aggregate | null,
): ColumnItem {
  const field = name === null ? null : scanner.field(name);
  const firstCast = cast(scanner);
  if (counting) {
    return { kind: 'column', field, cast: null, aggregate: counting, aggregateCast: firstCast, alias };
  }
  const aggregate = (scanner.match(/\.(count|sum|avg|min|max)\(\)/)?.[1] ?? null) as Aggregate | null;
  return {
    kind: 'column',
    field,
    cast: firstCast,
    aggregate,
    aggregateCast: aggregate && cast(scanner),
    alias,
  };
}

function cast(scanner: Scanner): string | null {
  if (!scanner.take('::')) return null;
  return scanner.match(/[a-z_][a-z0-9_ ]*(\[\])?/i)?.[0] ?? scanner.fail('type name');
}

function embed(scanner: Scanner, target: string, alias: string | null, spread: boolean): EmbedItem {
  let hint: string | null = null;
  let inner = false;
  while (scanner.take('!')) {
    const word = scanner.name();
    if (word === 'inner') inner = true;
    else if (word !== 'left') hint = word;
  }
  scanner.expect('(');
  const select = scanner.take(')') ? [] : scanner.list(() => item(scanner));
  if (select.length > 0) scanner.expect(')');
  return { kind: 'embed', target, hint, alias, inner, spread, query: emptyQuery(select) };
}
