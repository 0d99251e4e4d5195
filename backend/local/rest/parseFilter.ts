import type { Condition, Field, Filter, Group, Order } from './request';
import { Scanner } from './scanner';

const QUANTIFIED = new Set(['eq', 'gt', 'gte', 'lt', 'lte', 'like', 'ilike', 'match', 'imatch']);
const OPERATOR =
  /(neq|eq|gte|gt|lte|lt|like|ilike|match|imatch|isdistinct|is|in|cs|cd|ov|sl|sr|nxl|nxr|adj|plfts|phfts|wfts|fts)(?=[.(])/;
const FILTER = new RegExp(`^(not\\.)?${OPERATOR.source}(\\(\\w+\\))?\\.`);

/** Tells a filter from the plain argument of a procedure. */
export function isFilter(text: string): boolean {
  return FILTER.test(text);
}

/** Reads filters such as `eq.5`, `not.in.(1,2)` and `like(any).{a*,b*}`. */
export function parseFilter(field: Field, text: string): Filter {
  const scanner = new Scanner(text, 'filter');
  const filter = operation(scanner, field, () => scanner.rest());
  scanner.expectEnd();
  return filter;
}

/** Reads groups of conditions such as `(id.eq.1,not.and(name.eq."a,b",age.gt.3))`. */
export function parseGroup(kind: Group['kind'], negated: boolean, text: string): Group {
  const scanner = new Scanner(text, 'logic tree');
  const group = bracketed(scanner, kind, negated);
  scanner.expectEnd();
  return group;
}

export function parseOrder(text: string): Order[] {
  const scanner = new Scanner(text, 'order');
  const order = scanner.list(() => orderTerm(scanner));
  scanner.expectEnd();
  return order;
}

function operation(scanner: Scanner, field: Field, plainValue: () => string): Filter {
  const negated = scanner.take('not.');
  const operator = scanner.match(OPERATOR)?.[1] ?? scanner.fail('"not" or operator (eq, gt, ...)');
  let quantifier: Filter['quantifier'] = null;
  let language: string | null = null;
  if (operator.endsWith('fts')) language = scanner.match(/\((\w+)\)/)?.[1] ?? null;
  else if (QUANTIFIED.has(operator)) {
    quantifier = (scanner.match(/\((any|all)\)/)?.[1] ?? null) as Filter['quantifier'];
  }
  scanner.expect('.');
  const value = operator === 'in' ? listed(scanner) : plainValue();
  return { kind: 'filter', field, negated, operator, quantifier, language, value };
}

function bracketed(scanner: Scanner, kind: Group['kind'], negated: boolean): Group {
  scanner.match(/\s*/);
  scanner.expect('(');
  const conditions = scanner.list(() => condition(scanner));
  scanner.match(/\s*/);
  scanner.expect(')');
  return { kind, negated, conditions };
}

function condition(scanner: Scanner): Condition {
  scanner.match(/\s*/);
  const group = scanner.match(/(not\.)?(and|or)(?=\s*\()/);
  if (group) return bracketed(scanner, group[2] as Group['kind'], Boolean(group[1]));
  const field = scanner.field();
  scanner.expect('.');
  return operation(scanner, field, () => valueInList(scanner));
}

function listed(scanner: Scanner): string[] {
  scanner.expect('(');
  if (scanner.take(')')) return [];
  const values = scanner.list(() => valueInList(scanner));
  scanner.expect(')');
  return values;
}

/** Quotes only count when they enclose the whole value; a value in braces is an array and keeps its commas. */
function valueInList(scanner: Scanner): string {
  if (scanner.match(/(?="(?:[^"\\]|\\.)*"(?:[,)]|$))/su)) return scanner.quoted()!;
  return (scanner.match(/\{[^{}]*\}(?=[,)]|$)/u) ?? scanner.match(/[^,)]*/u))![0];
}

function orderTerm(scanner: Scanner): Order {
  let embed: string | null = null;
  let field = scanner.field();
  if (field.path.length === 0 && scanner.take('(')) {
    embed = field.name;
    field = scanner.field();
    scanner.expect(')');
  }
  const direction = scanner.match(/\.(asc|desc)(?![^.,])/)?.[1];
  const nulls = scanner.match(/\.nulls(first|last)(?![^.,])/)?.[1] ?? null;
  if (!scanner.ended && !scanner.match(/(?=,)/)) scanner.fail('"asc", "desc", "nullsfirst" or "nullslast"');
  return { embed, field, descending: direction === 'desc', nulls: nulls as Order['nulls'] };
}
