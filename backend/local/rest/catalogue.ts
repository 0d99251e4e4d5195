import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { Database } from '../database';
import { refusal, UnknownName } from './errors';
import { relationships, type Relationship } from './relationships';

const CATALOGUE_SQL = path.join(__dirname, 'catalogue.sql');

export interface Column {
  name: string;
  /** The type without a length or precision. Values that are compared with the column are cast to it. */
  type: string;
  exactType: string;
  default: string | null;
}

export interface Table {
  name: string;
  isView: boolean;
  columns: Map<string, Column>;
  primaryKey: string[];
}

export interface Parameter {
  name: string;
  type: string;
  isVariadic: boolean;
}

export interface Procedure {
  name: string;
  /** The arguments that callers pass. `defaults` tells how many of the last ones may be left out. */
  parameters: Parameter[];
  defaults: number;
  returnsSet: boolean;
  returnType: string;
  /** The columns of the rows that the procedure returns, or null if it returns plain values. */
  row: Table | null;
}

/** What the database told about a table, view or composite type. */
export interface RawRelation {
  id: number;
  name: string;
  kind: 'r' | 'p' | 'v' | 'm' | 'f' | 'c';
  public: boolean;
  columns: (Column & { number: number })[];
  /** The stored query of a view. */
  definition: string | null;
}

export interface RawConstraint {
  name: string;
  kind: 'p' | 'u' | 'f';
  relation: number;
  columns: number[];
  references: number;
  referenced: number[];
}

interface RawProcedure {
  name: string;
  arguments: { name: string; type: string; mode: 'i' | 'o' | 'b' | 'v' | 't' }[];
  defaults: number;
  returnsSet: boolean;
  returnType: string;
  returnRelation: number | null;
}

interface RawCatalogue {
  relations: RawRelation[];
  constraints: RawConstraint[];
  procedures: RawProcedure[];
  types: Record<string, string>;
}

/** Short type names that SQL accepts, though PostgreSQL's list of types lacks them. */
const SHORT_TYPES: Record<string, string> = { int: 'integer', decimal: 'numeric', float: 'double precision' };

/** The tables, views and procedures that clients can reach, and how they hang together. */
export class Catalogue {
  readonly relationships: Relationship[];
  readonly #tables = new Map<string, Table>();
  readonly #procedures: Procedure[];
  readonly #types: Map<string, string>;

  constructor(raw: RawCatalogue) {
    const found = relationships(raw.relations, raw.constraints);
    this.relationships = found.relationships;
    const rows = new Map<number, Table>();
    for (const relation of raw.relations) {
      const table: Table = {
        name: relation.name,
        isView: relation.kind === 'v' || relation.kind === 'm',
        columns: byName(relation.columns),
        primaryKey: found.primaryKeys.get(relation.name) ?? [],
      };
      rows.set(relation.id, table);
      if (relation.public && relation.kind !== 'c') this.#tables.set(relation.name, table);
    }
    this.#procedures = raw.procedures.map((procedure) => toProcedure(procedure, rows));
    this.#types = new Map([
      ...Object.entries(raw.types),
      ...Object.values(raw.types).map((type) => [type, type] as const),
    ]);
  }

  static async read(database: Database): Promise<Catalogue> {
    const text = readFileSync(CATALOGUE_SQL, 'utf8');
    const { rows } = await database.asOwner((sql) => sql.query<{ catalogue: string }>(text));
    return new Catalogue(JSON.parse(rows[0]!.catalogue) as RawCatalogue);
  }

  table(name: string): Table {
    const table = this.#tables.get(name);
    if (table) return table;
    throw new UnknownName(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`);
  }

  procedures(name: string): Procedure[] {
    return this.#procedures.filter((procedure) => procedure.name === name);
  }

  /** The type's full name, safe to put into SQL. */
  type(name: string): string {
    const plain = name.toLowerCase().replace(/\[\]$/, '');
    const type = this.#types.get(SHORT_TYPES[plain] ?? plain);
    if (!type) throw refusal(400, '42704', `type "${name}" does not exist`);
    return name.endsWith('[]') ? `${type}[]` : type;
  }
}

function toProcedure(raw: RawProcedure, rows: Map<number, Table>): Procedure {
  const outputs = raw.arguments.filter(({ mode }) => mode === 't' || mode === 'o' || mode === 'b');
  const row: Table | null =
    outputs.length > 0
      ? {
          name: raw.name,
          isView: false,
          columns: byName(outputs.map(({ name, type }) => ({ name, type, exactType: type, default: null }))),
          primaryKey: [],
        }
      : raw.returnRelation === null
        ? null
        : (rows.get(raw.returnRelation) ?? null);
  return {
    name: raw.name,
    parameters: raw.arguments
      .filter(({ mode }) => mode === 'i' || mode === 'b' || mode === 'v')
      .map(({ name, type, mode }) => ({ name, type, isVariadic: mode === 'v' })),
    defaults: raw.defaults,
    returnsSet: raw.returnsSet,
    returnType: raw.returnType,
    row,
  };
}

function byName<Named extends { name: string }>(list: Named[]): Map<string, Named> {
  return new Map(list.map((item) => [item.name, item]));
}
