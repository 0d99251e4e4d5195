import { isRecord } from '../../server/json';
import type { Catalogue, Parameter, Procedure, Table } from './catalogue';
import { refusal, UnknownName } from './errors';
import { publicName, quote, type Values } from './sql';
import { parseBody } from './write';

/** The column in which plain values are returned. */
export const PLAIN_VALUE = 'value';

export interface Call {
  procedure: Procedure;
  sql: string;
  row: Table;
}

/** The arguments of a call: as JSON in the body, or each as text in the address. */
export type Arguments = { body: string } | { texts: Map<string, string> };

export function callSql(catalogue: Catalogue, values: Values, name: string, given: Arguments): Call {
  const parsed = 'body' in given ? parseBody(given.body || '{}') : null;
  const names = 'texts' in given ? [...given.texts.keys()] : isRecord(parsed) ? Object.keys(parsed) : [];
  const procedure = choose(catalogue, name, names, 'body' in given);
  const { parameters } = procedure;
  const passed = parameters.filter((parameter) => names.includes(parameter.name));

  let source = '';
  let list: string[];
  if ('texts' in given) {
    list = passed.map((each) => argument(each, values.add(given.texts.get(each.name)!, each.type)));
  } else if (takesWholeBody(procedure)) {
    list = [values.addJson(given.body || '{}', parameters[0]!.type)];
  } else {
    if (passed.length > 0) {
      const definitions = passed.map((parameter) => `${quote(parameter.name)} ${parameter.type}`);
      source = `jsonb_to_record(${values.addJson(given.body)}) given(${definitions.join(', ')})`;
    }
    list = passed.map((each) => argument(each, `given.${quote(each.name)}`));
  }

  const called = `${publicName(name)}(${list.join(', ')})`;
  if (procedure.row) {
    const sql = `select result.* from ${source && `${source}, lateral `}${called} result`;
    return { procedure, sql, row: procedure.row };
  }
  const value = procedure.returnType === 'void' ? `${called}::text` : called;
  const column = {
    name: PLAIN_VALUE,
    type: procedure.returnType,
    exactType: procedure.returnType,
    default: null,
  };
  return {
    procedure,
    sql: `select ${value} as ${PLAIN_VALUE}${source && ` from ${source}`}`,
    row: { name, isView: false, columns: new Map([[PLAIN_VALUE, column]]), primaryKey: [] },
  };
}

function argument({ name, isVariadic }: Parameter, value: string): string {
  return `${isVariadic ? 'variadic ' : ''}${quote(name)} => ${value}`;
}

function choose(catalogue: Catalogue, name: string, names: string[], isPost: boolean): Procedure {
  const candidates = catalogue.procedures(name);
  const matching = candidates.filter((procedure) => fits(procedure, names));
  const found = matching.length > 0 ? matching : isPost ? candidates.filter(takesWholeBody) : [];
  if (found.length === 1) return found[0]!;
  if (found.length > 1) {
    const choices = found.map(
      ({ parameters }) =>
        `public.${name}(${parameters.map((each) => `${each.name} => ${each.type}`).join(', ')})`,
    );
    throw refusal(
      300,
      'PGRST203',
      `Could not choose the best candidate function between: ${choices.join(', ')}`,
      {
        hint: 'Try renaming the parameters or the function itself in the database so function overloading can be resolved',
      },
    );
  }

  const list = [...names].sort().join(', ');
  const shown = names.length > 0 ? `public.${name}(${list})` : `public.${name} without parameters`;
  const wanted =
    names.length > 0 ? `with parameter${names.length > 1 ? 's' : ''} ${list}` : 'without parameters';
  const alternative = isPost ? ' or with a single unnamed json/jsonb parameter' : '';
  throw new UnknownName(404, 'PGRST202', `Could not find the function ${shown} in the schema cache`, {
    details: `Searched for the function public.${name} ${wanted}${alternative}, but no matches were found in the schema cache.`,
  });
}

function fits({ parameters, defaults }: Procedure, names: string[]): boolean {
  const required = parameters.slice(0, parameters.length - defaults);
  return (
    required.every((parameter) => names.includes(parameter.name)) &&
    names.every((name) => parameters.some((parameter) => parameter.name === name))
  );
}

function takesWholeBody({ parameters }: Procedure): boolean {
  const [first, ...others] = parameters;
  return others.length === 0 && first?.name === '' && /^jsonb?$/.test(first.type);
}
