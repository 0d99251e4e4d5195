/*
 * How a firm's project gets today's schema. The hosted service's own command compares the two and writes the SQL, and this
 * sorts it into two files:
 *
 * - Older versions of the phones' app still need what is dropped, so each `drop` waits in `later.sql`. A table that waits
 *   keeps all that belongs to it, and a column its foreign key, through which phones read other tables. A column that waits
 *   loses its `not null`, since the new version leaves it empty.
 * - All else is in `change.sql`, which can run at once. It replaces what is made anew under its name, and drops the policies,
 *   triggers, indexes and constraints that today's schema lacks.
 * - Extensions, scheduled jobs and roles that today's schema lacks belong to the service or to the firm. They stay, and so do
 *   the rights of these roles.
 *
 * If a column or a sequence would be gone at the end of `change.sql`, the file fails as a whole. Only generated columns may
 * go.
 */

/** A statement. Its strings, names, comments and functions can hold semicolons, too. */
const STATEMENT = /(?:'[^']*'|"[^"]*"|\$(\w*)\$[^]*?\$\1\$|--.*|\/\*[^]*?\*\/|[^;])+;?/g;
/** The name of what is made, and of what is dropped but may be needed. Columns are named with their table. */
const MADE = /^(?:ADD|CREATE) [A-Z ]+ ([^\s(;]+)/;
const DROPPED = /^DROP (?!INDEX|POLICY|SEQUENCE|TRIGGER)[A-Z ]+ ([^\s(;]+)/;
/**
 * The columns of what a function returns, in the order of today's schema. A firm's table can have another order, and a policy
 * would then ask for a wrong right. Without this list, each name finds its column.
 */
const COLUMNS_IN_ORDER = /(\w\.\w+\([^()]*\)\s+\w+)\([^()]*\)/g;
const STAYS = /^(DROP EXTENSION|SELECT cron\.unschedule)/;

const BEGIN_CHANGE = `begin;

-- What holds values now. The end of this file looks whether it is still there.
create temp table kept on commit drop as
  select attrelid as home, attnum as number, format('%s.%I', attrelid::regclass, attname) as name
  from pg_attribute join pg_class on pg_class.oid = attrelid
  where (relkind in ('r', 'p') and attnum > 0 or relkind = 'S' and attnum = 1) and attgenerated = '' and not attisdropped;`;

const END_CHANGE = `-- Add here what no comparison can know, such as the values of a renamed column.

do $$ declare lost text; begin
  select string_agg(name, ', ' order by name) into lost from pg_temp.kept
  where not exists (select from pg_attribute where attrelid = home and attnum = number and not attisdropped);
  if lost is not null then raise exception 'Nothing has changed, as this would be lost: %', lost; end if;
end $$;

commit;
`;

const BEGIN_LATER = `-- Run this once no phone has an older version. First take out what the firm has made itself.
begin;`;

export function sortChange(written: string): { change: string; later: string } {
  const statements = (written.match(STATEMENT) ?? []).map((text) => text.trim()).filter(Boolean);
  const made = new Set(find(MADE, statements.map(inOneForm)));
  const waits = (text: string) => find(DROPPED, [inOneForm(text)]).some((name) => !made.has(name));
  const waiting = statements.filter(waits);
  const keepers = [
    ...find(/^DROP (?:TABLE|VIEW) (.+);/, waiting),
    // PostgreSQL names a foreign key after its table and column.
    ...find(/^DROP COLUMN \w+\.(.+);/, waiting.map(inOneForm)).map(
      (column) => `"${column.replace('.', '_')}_fkey"`,
    ),
  ];
  const otherRoles = find(/^DROP ROLE(.+)/, statements);

  const change = [BEGIN_CHANGE];
  const later = [BEGIN_LATER];
  for (const text of statements) {
    if (STAYS.test(text) || otherRoles.some((role) => text.endsWith(role))) continue;
    if (waits(text) || keepers.some((name) => text.includes(name))) {
      later.push(text);
      const [column] = find(/DROP COLUMN (.+);/, [text]);
      if (column) change.push(text.replace(/DROP COLUMN .+/, `ALTER COLUMN ${column} DROP NOT NULL;`));
    } else {
      change.push(/^CREATE (POLICY|VIEW) /.test(text) ? text.replace(COLUMNS_IN_ORDER, '$1') : text);
    }
  }
  return { change: [...change, END_CHANGE].join('\n\n'), later: [...later, 'commit;\n'].join('\n\n') };
}

const find = (pattern: RegExp, texts: string[]) => texts.flatMap((text) => pattern.exec(text)?.[1] ?? []);

/** Tables are made and dropped by statements of their own, and so are columns in this form. */
const inOneForm = (text: string) =>
  text.replaceAll('"', '').replace(/^ALTER TABLE (\S+)\s+(ADD|DROP) COLUMN /, '$2 COLUMN $1.');
