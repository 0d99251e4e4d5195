import type { RawConstraint, RawRelation } from './catalogue';
import { viewOrigins } from './viewOrigins';

type Pair = [own: string, other: string];

interface Junction {
  table: string;
  /** The relationships from the junction table to the two tables that it links. */
  keys: [Relationship, Relationship];
}

/** One way to get from the rows of a table to those of another. */
export interface Relationship {
  kind: 'many-to-one' | 'one-to-one' | 'one-to-many' | 'many-to-many';
  from: string;
  to: string;
  /** The name of the foreign key, or of both that a junction table has. */
  constraint: string;
  /** Whether the foreign key's columns are in `from`. */
  holdsKey: boolean;
  columns: Pair[];
  junction: Junction | null;
  betweenTables: boolean;
}

/** A table itself, or a view that shows some of its columns. */
interface Appearance {
  name: string;
  isView: boolean;
  columnNames: Map<number, string>;
}

export function relationships(relations: RawRelation[], constraints: RawConstraint[]) {
  const appearances = findAppearances(relations);
  const primaryKeys = new Map<string, string[]>();
  const unique = new Set<string>();
  for (const { kind, relation, columns } of constraints) {
    if (kind !== 'f') unique.add(keyOf(relation, columns));
    if (kind !== 'p') continue;
    for (const appearance of appearances.get(relation) ?? []) {
      const names = namesOf(appearance, columns);
      if (names) primaryKeys.set(appearance.name, names);
    }
  }

  const forward = constraints
    .filter(({ kind }) => kind === 'f')
    .flatMap((constraint) =>
      throughKey(constraint, appearances, unique.has(keyOf(constraint.relation, constraint.columns))),
    );
  return {
    primaryKeys,
    relationships: [...forward, ...forward.map(reversed), ...throughJunctions(forward, primaryKeys)],
  };
}

function throughKey(
  key: RawConstraint,
  appearances: Map<number, Appearance[]>,
  isUnique: boolean,
): Relationship[] {
  return (appearances.get(key.relation) ?? []).flatMap((source) =>
    (appearances.get(key.references) ?? []).flatMap((target): Relationship[] => {
      const own = namesOf(source, key.columns);
      const other = namesOf(target, key.referenced);
      if (!own || !other) return [];
      return [
        {
          kind: isUnique ? 'one-to-one' : 'many-to-one',
          from: source.name,
          to: target.name,
          constraint: key.name,
          holdsKey: true,
          columns: own.map((name, place) => [name, other[place]!]),
          junction: null,
          betweenTables: !source.isView && !target.isView,
        },
      ];
    }),
  );
}

function reversed(relationship: Relationship): Relationship {
  return {
    ...relationship,
    kind: relationship.kind === 'one-to-one' ? 'one-to-one' : 'one-to-many',
    from: relationship.to,
    to: relationship.from,
    holdsKey: false,
    columns: relationship.columns.map(([own, other]) => [other, own]),
  };
}

/** A table links two others when its primary key contains a foreign key to each. */
function throughJunctions(forward: Relationship[], primaryKeys: Map<string, string[]>): Relationship[] {
  return forward.flatMap((first) => {
    const key = primaryKeys.get(first.from) ?? [];
    const others = forward.filter(
      (second) =>
        second.from === first.from &&
        second.constraint !== first.constraint &&
        [...first.columns, ...second.columns].every(([own]) => key.includes(own)),
    );
    return others.map((second): Relationship => ({
      kind: 'many-to-many',
      from: first.to,
      to: second.to,
      constraint: `${first.constraint},${second.constraint}`,
      holdsKey: false,
      columns: [],
      junction: { table: first.from, keys: [first, second] },
      betweenTables: first.betweenTables && second.betweenTables,
    }));
  });
}

function findAppearances(relations: RawRelation[]): Map<number, Appearance[]> {
  const appearances = new Map<number, Appearance[]>();
  function add(id: number, appearance: Appearance) {
    appearances.set(id, [...(appearances.get(id) ?? []), appearance]);
  }

  const origins = viewOrigins(relations);
  for (const relation of relations.filter((each) => each.public)) {
    const { name } = relation;
    if (!relation.definition) {
      const columnNames = new Map(relation.columns.map((column) => [column.number, column.name]));
      add(relation.id, { name, isView: false, columnNames });
      continue;
    }
    for (const [table, columnNames] of origins.get(relation.id) ?? [])
      add(table, { name, isView: true, columnNames });
  }
  return appearances;
}

function namesOf({ columnNames }: Appearance, numbers: number[]): string[] | null {
  const names = numbers.map((number) => columnNames.get(number));
  return names.every((name) => name !== undefined) ? names : null;
}

function keyOf(relation: number, columns: number[]): string {
  return `${relation}:${[...columns].sort((a, b) => a - b).join()}`;
}
