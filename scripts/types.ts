import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import prettier from 'prettier';

import { Database } from '../backend/local/database';

const SCHEMA = path.join(__dirname, '../backend/schema');
const TYPES = path.join(__dirname, '../packages/api/src/database.types.ts');

interface Column {
  name: string;
  type: string;
  nullable: boolean;
  /** Whether an insert may leave the column out, as the database fills it in. */
  optional: boolean;
  /** Whether only the database writes the column. */
  generated: boolean;
}

interface Relation {
  name: string;
  is_view: boolean;
  columns: Column[];
  references: { name: string; columns: string[]; unique: boolean; table: string; foreign: string[] }[];
}

interface Procedure {
  name: string;
  arguments: { name: string; type: string; optional: boolean }[];
  /** The columns of a returned row, or null where a single value comes back. */
  columns: Column[] | null;
  type: string;
  returns_set: boolean;
  only_reads: boolean;
}

// The tables and views of the schema `public`. The app reaches the table of people through the view `users`.
const RELATIONS = `
  select c.relname as name, c.relkind = 'v' as is_view,
    (select json_agg(json_build_object(
        'name', a.attname, 'type', format_type(a.atttypid, null), 'nullable', not a.attnotnull,
        'optional', a.atthasdef or a.attidentity <> '' or not a.attnotnull,
        'generated', a.attgenerated <> '' or a.attidentity = 'a') order by a.attname)
      from pg_attribute a where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped) as columns,
    coalesce((select json_agg(json_build_object(
        'name', k.conname, 'table', case when f.oid = 'staff.people'::regclass then 'users' else f.relname end,
        'columns', (select json_agg(attname order by n) from unnest(k.conkey) with ordinality u(num, n)
          join pg_attribute on attrelid = k.conrelid and attnum = num),
        'foreign', (select json_agg(attname order by n) from unnest(k.confkey) with ordinality u(num, n)
          join pg_attribute on attrelid = k.confrelid and attnum = num),
        'unique', exists (select from pg_index i where i.indrelid = k.conrelid and i.indisunique
          and i.indkey::smallint[] <@ k.conkey and i.indnkeyatts > 0 and i.indpred is null)) order by k.conname)
      from pg_constraint k join pg_class f on f.oid = k.confrelid
      where k.conrelid = c.oid and k.contype = 'f'
        and (f.relnamespace = c.relnamespace or f.oid = 'staff.people'::regclass)), '[]') as references
  from pg_class c
  where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'p', 'v')
  order by c.relname`;

const PROCEDURES = `
  select p.proname as name, format_type(p.prorettype, null) as type, p.proretset as returns_set,
    p.provolatile <> 'v' as only_reads,
    coalesce((select json_agg(json_build_object(
        'name', p.proargnames[n], 'type', format_type(t, null), 'optional', n > p.pronargs - p.pronargdefaults) order by n)
      from unnest(p.proargtypes::oid[]) with ordinality u(t, n)), '[]') as arguments,
    case
      when p.proargmodes @> '{t}' then (select json_agg(json_build_object(
          'name', p.proargnames[n], 'type', format_type(t, null), 'nullable', false) order by n)
        from unnest(p.proallargtypes) with ordinality u(t, n) where p.proargmodes[n] = 't')
      when r.typrelid <> 0 then (select json_agg(json_build_object(
          'name', attname, 'type', format_type(atttypid, null), 'nullable', not attnotnull) order by attname)
        from pg_attribute where attrelid = r.typrelid and attnum > 0 and not attisdropped)
    end as columns
  from pg_proc p join pg_type r on r.oid = p.prorettype
  where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and p.prorettype <> 'trigger'::regtype
  order by p.proname`;

const ENUMS = `
  select t.typname as name, json_agg(e.enumlabel order by e.enumsortorder) as labels
  from pg_type t join pg_enum e on e.enumtypid = t.oid
  where t.typnamespace = 'public'::regnamespace group by t.typname order by t.typname`;

const TYPES_OF_NAMES: Record<string, string> = {
  boolean: 'boolean',
  smallint: 'number',
  integer: 'number',
  bigint: 'number',
  real: 'number',
  'double precision': 'number',
  numeric: 'number',
  json: 'Json',
  jsonb: 'Json',
  void: 'undefined',
};

async function main(): Promise<void> {
  const generated = await generate();
  if (!process.argv.includes('--check')) {
    writeFileSync(TYPES, generated);
    console.log(`Wrote ${path.relative(process.cwd(), TYPES)}`);
  } else if (readFileSync(TYPES, 'utf8') !== generated) {
    console.error('The row types are older than backend/schema. Run: npm run types');
    process.exitCode = 1;
  }
}

async function generate(): Promise<string> {
  const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-types-'));
  const database = await Database.open(folder, { schema: SCHEMA, seed: '' });
  try {
    return await database.asOwner(async (sql) => {
      const relations = (await sql.query<Relation>(RELATIONS)).rows;
      const procedures = (await sql.query<Procedure>(PROCEDURES)).rows;
      const enums = (await sql.query<{ name: string; labels: string[] }>(ENUMS)).rows;
      for (const { name, labels } of enums)
        TYPES_OF_NAMES[name] = labels.map((label) => `'${label}'`).join(' | ');
      const source = `// Made from backend/schema by \`npm run types\`.

        export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[];

        export type Database = { public: {
          Tables: ${record(relations.filter(({ is_view }) => !is_view).map(table))};
          Views: ${record(relations.filter(({ is_view }) => is_view).map(view))};
          Functions: ${record(procedures.map(procedure))};
          Enums: ${record(enums.map(({ name }) => `${name}: ${typeOf(name)}`))};
          CompositeTypes: { [_ in never]: never };
        } };

        /** The procedures that change nothing. */
        export const READING_PROCEDURES: ReadonlySet<string> = new Set(${JSON.stringify(readingNames(procedures))});`;
      return prettier.format(source, { parser: 'typescript', ...(await prettier.resolveConfig(TYPES)) });
    });
  } finally {
    await database.close();
    rmSync(folder, { recursive: true, force: true });
  }
}

const readingNames = (procedures: Procedure[]) => [
  ...new Set(procedures.filter(({ only_reads }) => only_reads).map(({ name }) => name)),
];

function table(relation: Relation): string {
  const written = relation.columns.filter(({ generated }) => !generated);
  return `${relation.name}: {
    Row: ${row(relation.columns)};
    Insert: { ${written.map((column) => member(column, column.optional)).join(' ')} };
    Update: { ${written.map((column) => member(column, true)).join(' ')} };
    Relationships: ${relationships(relation)};
  }`;
}

function view(relation: Relation): string {
  return `${relation.name}: { Row: ${row(relation.columns)}; Relationships: ${relationships(relation)} }`;
}

function relationships({ references }: Relation): string {
  const entries = references.map(
    (reference) => `{
      foreignKeyName: '${reference.name}';
      columns: ${JSON.stringify(reference.columns)};
      isOneToOne: ${reference.unique};
      referencedRelation: '${reference.table}';
      referencedColumns: ${JSON.stringify(reference.foreign)};
    }`,
  );
  return `[${entries.join(', ')}]`;
}

function procedure({ name, arguments: given, columns, type, returns_set }: Procedure): string {
  const args = given.map(
    (argument) => `${argument.name}${argument.optional ? '?' : ''}: ${typeOf(argument.type)};`,
  );
  const result = columns ? row(columns) : typeOf(type);
  return `${name}: {
    Args: ${args.length > 0 ? `{ ${args.join(' ')} }` : 'never'};
    Returns: ${returns_set ? `(${result})[]` : result};
  }`;
}

function row(columns: Column[]): string {
  return `{ ${columns.map((column) => member(column, false)).join(' ')} }`;
}

function member({ name, type, nullable }: Column, optional: boolean): string {
  return `${name}${optional ? '?' : ''}: ${typeOf(type)}${nullable ? ' | null' : ''};`;
}

function typeOf(name: string): string {
  if (name.endsWith('[]')) return `(${typeOf(name.slice(0, -2))})[]`;
  return TYPES_OF_NAMES[name] ?? 'string';
}

function record(members: string[]): string {
  return members.length > 0 ? `{ ${members.join('; ')} }` : '{ [_ in never]: never }';
}

void main();
