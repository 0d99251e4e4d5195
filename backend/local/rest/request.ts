/** What a request asks for, read from its address and checked for form only. */

export interface Field {
  name: string;
  /** The way into a JSON value: `data->address->>city`. */
  path: { key: string; asText: boolean }[];
}

export interface ColumnItem {
  kind: 'column';
  /** Null in a count of all rows. */
  field: Field | null;
  cast: string | null;
  aggregate: Aggregate | null;
  aggregateCast: string | null;
  alias: string | null;
}

export type Aggregate = 'count' | 'sum' | 'avg' | 'min' | 'max';

export interface EmbedItem {
  kind: 'embed';
  /** The embedded table, or the column or constraint that leads to it. */
  target: string;
  hint: string | null;
  alias: string | null;
  inner: boolean;
  /** Whether the embedded columns are put among the parent's. */
  spread: boolean;
  query: Query;
}

export interface Filter {
  kind: 'filter';
  field: Field;
  negated: boolean;
  operator: string;
  quantifier: 'any' | 'all' | null;
  /** The language configuration of a text search. */
  language: string | null;
  value: string | string[];
}

export interface Group {
  kind: 'and' | 'or';
  negated: boolean;
  conditions: Condition[];
}

export type Condition = Filter | Group;

export interface Order {
  /** The embedded table whose column orders the rows. Null for a column of the outer table. */
  embed: string | null;
  field: Field;
  descending: boolean;
  nulls: 'first' | 'last' | null;
}

export interface Query {
  select: (ColumnItem | EmbedItem | { kind: 'all' })[];
  conditions: Condition[];
  order: Order[];
  limit: number | null;
  offset: number;
}
