import type { Catalogue, Table } from './catalogue';
import { columnExpression, conditionSql, fieldExpression, type Scope } from './conditions';
import { refusal } from './errors';
import { findRelationship } from './findRelationship';
import { notEmbedded } from './parseQuery';
import type { Relationship } from './relationships';
import type { ColumnItem, EmbedItem, Order, Query } from './request';
import { publicName, quote, type Values } from './sql';

/** The hosted service reads at most this many rows at once, also of embedded ones. */
const MAX_ROWS = 1000;

export interface Context {
  catalogue: Catalogue;
  values: Values;
  /** Returns a new alias for the next table in the statement. */
  nextAlias: () => string;
  mostRows: number | null;
}

export function newContext(catalogue: Catalogue, values: Values, isRead: boolean): Context {
  let count = 0;
  return { catalogue, values, nextAlias: () => `t${count++}`, mostRows: isRead ? MAX_ROWS : null };
}

interface Source {
  table: Table;
  alias: string;
  from: string;
  /** For embedded rows: the conditions that tie them to their parent's row. */
  conditions: string[];
}

interface Output {
  name: string;
  sql: string;
  isAggregate: boolean;
}

export interface Selection {
  sql: string;
  /** The SQL for the same rows without order, limit and offset, to count them. */
  allRows: string;
  names: string[];
  /** The columns of the outermost table that the statement needs. */
  used: Set<string>;
}

interface Join {
  /** The name of the embedded rows in the answer. */
  name: string;
  alias: string;
  sql: string;
  outputs: Output[];
  isToOne: boolean;
  exists: string;
  names: string[];
}

/** Selects from a table, or from what another part of the statement calls `from`. */
export function selection(
  context: Context,
  query: Query,
  table: Table,
  from = publicName(table.name),
): Selection {
  const alias = context.nextAlias();
  return select(context, query, { table, alias, from: `${from} ${alias}`, conditions: [] });
}

function select(context: Context, query: Query, source: Source): Selection {
  const joins: Join[] = [];
  const scope: Scope = {
    catalogue: context.catalogue,
    values: context.values,
    table: source.table,
    alias: source.alias,
    used: new Set(),
    embedded: (name) => joins.find((join) => join.name === name)?.exists ?? null,
  };

  const outputs = query.select.flatMap((item): Output[] => {
    if (item.kind === 'all') {
      const names = [...source.table.columns.keys()];
      return names.map((name) => ({ name, sql: columnExpression(scope, name).sql, isAggregate: false }));
    }
    if (item.kind === 'column') return [columnOutput(scope, item)];
    const join = embed(context, scope, item);
    if (joins.some(({ name }) => name === join.name)) throw embeddedTwice(source.table, join.name);
    joins.push(join);
    return join.outputs;
  });

  const conditions = [...source.conditions, ...query.conditions.map((each) => conditionSql(scope, each))];
  const where = conditions.length > 0 ? ` where ${conditions.join(' and ')}` : '';
  const rows = `from ${source.from}${joins.map(({ sql }) => sql).join('')}${where}${grouping(outputs)}`;
  const columns = outputs.map(({ name, sql }) => `${sql} as ${quote(name)}`).join(', ');
  const order = query.order.map((each) => orderSql(scope, joins, each));
  return {
    sql: `select ${columns} ${rows}${order.length > 0 ? ` order by ${order.join(', ')}` : ''}${range(context, query)}`,
    allRows: `select ${outputs.some(({ isAggregate }) => isAggregate) ? columns : ''} ${rows}`,
    names: outputs.map(({ name }) => name),
    used: scope.used,
  };
}

function embeddedTwice({ name }: Table, embed: string) {
  return refusal(400, '42712', `table name "${name}_${embed}_1" specified more than once`);
}

function columnOutput(scope: Scope, item: ColumnItem): Output {
  // `count` alone means the number of rows, unless the table has a column of this name.
  const isCount =
    item.field === null ||
    (item.field.name === 'count' && !scope.table.columns.has('count') && !item.aggregate);
  const aggregate = isCount ? 'count' : item.aggregate;
  let sql = isCount ? '*' : cast(scope, fieldExpression(scope, item.field!).sql, item.cast);
  if (aggregate) sql = cast(scope, `${aggregate}(${sql})`, item.aggregateCast);

  const key = item.field?.path.findLast((step) => !/^-?\d+$/.test(step.key))?.key;
  const name = item.alias ?? aggregate ?? key ?? item.field!.name;
  return { name, sql, isAggregate: aggregate !== null };
}

function cast({ catalogue }: Scope, sql: string, type: string | null): string {
  return type === null ? sql : `cast(${sql} as ${catalogue.type(type)})`;
}

function grouping(outputs: Output[]): string {
  if (!outputs.some(({ isAggregate }) => isAggregate)) return '';
  const places = outputs.flatMap(({ isAggregate }, index) => (isAggregate ? [] : [index + 1]));
  return places.length > 0 ? ` group by ${places.join(', ')}` : '';
}

function range({ mostRows }: Context, { limit, offset }: Query): string {
  const most = Math.min(limit ?? Infinity, mostRows ?? Infinity);
  return `${most < Infinity ? ` limit ${most}` : ''}${offset > 0 ? ` offset ${offset}` : ''}`;
}

function orderSql(scope: Scope, joins: Join[], order: Order): string {
  const sql =
    order.embed === null ? fieldExpression(scope, order.field).sql : embeddedColumn(scope, joins, order);
  return `${sql} ${order.descending ? 'desc' : 'asc'}${order.nulls ? ` nulls ${order.nulls}` : ''}`;
}

/** The SQL for ordering rows by a column of an embedded table, which may have only one row for each of them. */
function embeddedColumn(scope: Scope, joins: Join[], { embed, field }: Order): string {
  const join = joins.find(({ name }) => name === embed);
  if (!join) throw notEmbedded(embed!);
  if (!join.isToOne) {
    throw refusal(400, 'PGRST118', `A related order on '${embed}' is not possible`, {
      details: `'${scope.table.name}' and '${embed}' do not form a many-to-one or one-to-one relationship`,
    });
  }
  if (!join.names.includes(field.name)) {
    throw refusal(400, '42703', `column ${scope.table.name}_${embed}_1.${field.name} does not exist`);
  }
  return `${join.alias}.${quote(field.name)}`;
}

/** Joins the embedded rows as one column of JSON, or as columns of their own when they are spread. */
function embed(context: Context, parent: Scope, item: EmbedItem): Join {
  const relationship = findRelationship(context.catalogue, parent.table.name, item);
  const inside = select(context, item.query, related(context, parent, relationship));
  const alias = context.nextAlias();
  const isToOne = relationship.kind.endsWith('to-one');
  const name = item.alias ?? item.target;
  const isShown = inside.names.length > 0;
  const join = item.inner ? 'join' : 'left join';
  function output(column: string, sql: string): Output {
    return { name: column, sql, isAggregate: false };
  }

  if (isToOne) {
    return {
      name,
      alias,
      isToOne,
      names: inside.names,
      exists: `(${alias}.* is distinct from null)`,
      sql: ` ${join} lateral (${inside.sql}) ${alias} on true`,
      outputs: item.spread
        ? inside.names.map((column) => output(column, `${alias}.${quote(column)}`))
        : isShown
          ? [output(name, `to_jsonb(${alias}.*)`)]
          : [],
    };
  }
  const lists = item.spread
    ? inside.names.map((column) => `, jsonb_agg(r.${quote(column)}) as ${quote(column)}`)
    : [];
  return {
    name,
    alias,
    isToOne,
    names: inside.names,
    exists: `(${alias}.embedded_rows is not null)`,
    sql: ` ${join} lateral (select jsonb_agg(r.*) as embedded_rows${lists.join('')} from (${inside.sql}) r) ${alias} on ${item.inner ? `${alias}.embedded_rows is not null` : 'true'}`,
    outputs: item.spread
      ? inside.names.map((column) => output(column, `coalesce(${alias}.${quote(column)}, '[]')`))
      : isShown
        ? [output(name, `coalesce(${alias}.embedded_rows, '[]')`)]
        : [],
  };
}

function related(context: Context, parent: Scope, { to, columns, junction }: Relationship): Source {
  const table = context.catalogue.table(to);
  const alias = context.nextAlias();
  const from = `${publicName(to)} ${alias}`;
  function parentColumn(name: string) {
    return columnExpression(parent, name).sql;
  }
  if (!junction) {
    const conditions = columns.map(([own, other]) => `${alias}.${quote(other)} = ${parentColumn(own)}`);
    return { table, alias, from, conditions };
  }
  const link = context.nextAlias();
  const [toParent, toTarget] = junction.keys;
  return {
    table,
    alias,
    from: `${publicName(junction.table)} ${link}, ${from}`,
    conditions: [
      ...toParent.columns.map(([own, other]) => `${link}.${quote(own)} = ${parentColumn(other)}`),
      ...toTarget.columns.map(([own, other]) => `${link}.${quote(own)} = ${alias}.${quote(other)}`),
    ],
  };
}
