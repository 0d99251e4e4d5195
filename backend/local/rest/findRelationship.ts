import type { Catalogue } from './catalogue';
import { refusal, UnknownName } from './errors';
import type { Relationship } from './relationships';
import type { EmbedItem } from './request';

/** The one relationship that the name of embedded rows can mean. Fails if there is none, or more than one. */
export function findRelationship(catalogue: Catalogue, origin: string, embed: EmbedItem): Relationship {
  const { target, hint } = embed;
  const candidates = catalogue.relationships.filter(({ from }) => from === origin);
  const found = candidates.filter((candidate) =>
    hint === null ? leadsTo(candidate, target) : candidate.to === target && isHinted(candidate, hint),
  );
  if (found.length === 1) return found[0]!;
  if (found.length > 1) throw ambiguous(origin, target, found);

  const using = hint === null ? '' : ` using the hint '${hint}'`;
  throw new UnknownName(
    400,
    'PGRST200',
    `Could not find a relationship between '${origin}' and '${target}' in the schema cache`,
    {
      details: `Searched for a foreign key relationship between '${origin}' and '${target}'${using} in the schema 'public', but no matches were found.`,
    },
  );
}

/**
 * When a table refers to itself, its name stands for the rows that refer to the current one. The column's name stands for
 * the row to which the current one refers.
 */
function leadsTo(candidate: Relationship, target: string): boolean {
  if (candidate.to === target && !(isWithinTable(candidate) && candidate.holdsKey)) return true;
  if (!candidate.betweenTables) return false;
  if (candidate.holdsKey && isSingleColumn(candidate, 0, target)) return true;
  return candidate.constraint === target && !isWithinTable(candidate);
}

function isHinted(candidate: Relationship, hint: string): boolean {
  if (candidate.junction) return candidate.junction.table === hint;
  // Within one table, a constraint's name could mean either direction, so it can't choose between them.
  if (isWithinTable(candidate)) return !candidate.holdsKey && isSingleColumn(candidate, 1, hint);
  return (
    candidate.constraint === hint || isSingleColumn(candidate, 0, hint) || isSingleColumn(candidate, 1, hint)
  );
}

function isWithinTable({ from, to }: Relationship): boolean {
  return from === to;
}

function isSingleColumn({ columns }: Relationship, side: 0 | 1, name: string): boolean {
  return columns.length === 1 && columns[0]![side] === name;
}

function ambiguous(origin: string, target: string, found: Relationship[]) {
  const choices = found.map(({ constraint, junction }) => `'${target}!${junction?.table ?? constraint}'`);
  return refusal(
    300,
    'PGRST201',
    `Could not embed because more than one relationship was found for '${origin}' and '${target}'`,
    {
      details: found.map((relationship) => ({
        cardinality: relationship.kind,
        embedding: `${origin} with ${relationship.to}`,
        relationship: describe(relationship),
      })),
      hint: `Try changing '${target}' to one of the following: ${choices.join(', ')}. Find the desired relationship in the 'details' key.`,
    },
  );
}

function describe({ constraint, from, to, columns, junction }: Relationship): string {
  if (junction) {
    const keys = junction.keys.map(
      (key) => `${key.constraint}(${key.columns.map(([own]) => own).join(', ')})`,
    );
    return `${junction.table} using ${keys.join(' and ')}`;
  }
  const own = columns.map(([name]) => name).join(', ');
  const other = columns.map(([, name]) => name).join(', ');
  return `${constraint} using ${from}(${own}) and ${to}(${other})`;
}
