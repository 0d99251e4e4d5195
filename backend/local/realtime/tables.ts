import type { Database } from '../database';

export interface WatchedTable {
  schema: string;
  name: string;
  /** Schema and name, ready for SQL. */
  sqlName: string;
  columns: {
    name: string;
    type: string;
    quoted: string;
    cast: string;
    isKey: boolean;
    /** The roles that may read the column. */
    readers: string[];
  }[];
  /** Whether all columns of a changed or deleted row are known as they were, and not only its key. */
  keepsOldRow: boolean;
  hasPolicies: boolean;
}

/** Looks up what the feed must know of a table. Gives null if the table's changes aren't told. */
export class WatchedTables {
  readonly #known = new Map<string, Promise<WatchedTable | null>>();

  constructor(readonly database: Database) {}

  find(schema: string, name: string): Promise<WatchedTable | null> {
    const key = JSON.stringify([schema, name]);
    const table = this.#known.get(key) ?? this.#read(schema, name);
    this.#known.set(key, table);
    return table;
  }

  async #read(schema: string, name: string): Promise<WatchedTable | null> {
    const { rows } = await this.database.asOwner((sql) =>
      sql.query<WatchedTable>(
        `select n.nspname as schema, c.relname as name, format('%I.%I', n.nspname, c.relname) as "sqlName",
           (select json_agg(json_build_object('name', a.attname, 'type', t.typname, 'quoted', quote_ident(a.attname),
              'cast', format('%I.%I', tn.nspname, t.typname), 'isKey', i.indexrelid is not null, 'readers', array(
                select role from unnest('{anon,authenticated,service_role}'::text[]) role
                where has_column_privilege(role, c.oid, a.attnum, 'select'))) order by a.attnum)
            from pg_attribute a join pg_type t on t.oid = a.atttypid join pg_namespace tn on tn.oid = t.typnamespace
            left join pg_index i on i.indrelid = c.oid and i.indisprimary and a.attnum = any (i.indkey)
            where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped) as columns,
           c.relreplident = 'f' as "keepsOldRow", c.relrowsecurity as "hasPolicies"
         from pg_class c join pg_namespace n on n.oid = c.relnamespace
         where n.nspname = 'public' and n.nspname = $1 and c.relname = $2 and c.relkind in ('r', 'p')
           and exists (select from pg_trigger where tgrelid = c.oid and tgname = 'zz_note_change')`,
        [schema, name],
      ),
    );
    return rows[0] ?? null;
  }
}
