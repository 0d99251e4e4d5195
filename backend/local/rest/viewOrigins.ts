import type { RawRelation } from './catalogue';

/** The names under which a view shows other tables' columns, by the ids of the tables and the numbers of their columns. */
type Origins = Map<number, Map<number, string>>;

/** Finds the tables behind the views, also through views of views. */
export function viewOrigins(relations: RawRelation[]): Map<number, Origins> {
  const views = new Map(relations.filter((each) => each.definition).map((view) => [view.id, view]));
  const known = new Map<number, Origins>();

  function originsOf(view: RawRelation): Origins {
    const found = known.get(view.id);
    if (found) return found;
    const origins: Origins = new Map();
    known.set(view.id, origins);
    for (const shown of shownColumns(view)) {
      const [table, column] = baseColumn(shown.table, shown.column);
      const names = origins.get(table) ?? new Map<number, string>();
      if (!names.has(column)) names.set(column, shown.name);
      origins.set(table, names);
    }
    return origins;
  }

  function baseColumn(table: number, column: number): [table: number, column: number] {
    const view = views.get(table);
    if (!view) return [table, column];
    const name = view.columns.find(({ number }) => number === column)?.name;
    for (const [base, names] of originsOf(view)) {
      for (const [number, shownAs] of names) if (shownAs === name) return [base, number];
    }
    return [table, column];
  }

  for (const view of views.values()) originsOf(view);
  return known;
}

function shownColumns(view: RawRelation): { name: string; table: number; column: number }[] {
  const targets = outermost(view.definition!).matchAll(
    /:resno (\d+) .*?:resorigtbl (\d+) :resorigcol (\d+)/g,
  );
  return [...targets].flatMap(([, place, table, column]) => {
    const name = view.columns.find(({ number }) => number === Number(place))?.name;
    return name !== undefined && table !== '0'
      ? [{ name, table: Number(table), column: Number(column) }]
      : [];
  });
}

/** A stored query is a tree in braces. Its own result columns are on the second level, those of subqueries deeper. */
function outermost(tree: string): string {
  let depth = 0;
  let kept = '';
  for (let place = 0; place < tree.length; place++) {
    const character = tree[place];
    if (character === '\\') place++;
    else if (character === '{') depth++;
    else if (character === '}') depth--;
    else if (depth <= 2) kept += character;
  }
  return kept;
}
