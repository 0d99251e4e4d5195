import { PLAIN_VALUE } from './call';
import type { Procedure } from './catalogue';
import { refusal } from './errors';
import type { Plan } from './plan';

/** The format of an answer's body, such as JSON or CSV. */
export interface Format {
  type: string;
  isSingle: boolean;
  /** The SQL that makes the body from the rows of `page`. */
  body: (procedure: Procedure | null) => string;
  finish: (body: string, plan: Plan) => string;
}

const SINGLE = 'application/vnd.pgrst.object+json';
const LIST = 'application/vnd.pgrst.array+json';

export function readFormat(accept: string | null): Format {
  const wanted = (accept ?? '*/*').split(',').map((type) => type.trim().toLowerCase());
  for (const type of wanted) {
    const [name, ...details] = type.split(/\s*;\s*/);
    const stripsNulls = details.includes('nulls=stripped');
    if (name === '*/*' || name === 'application/*' || name === 'application/json') {
      return jsonFormat('application/json', false, false);
    }
    if (name === SINGLE || name === LIST) return jsonFormat(name, name === SINGLE, stripsNulls);
    if (name === 'text/csv') return CSV;
  }
  throw refusal(406, 'PGRST107', `None of these media types are available: ${wanted.join(', ')}`);
}

function jsonFormat(type: string, isSingle: boolean, stripsNulls: boolean): Format {
  return {
    type,
    isSingle,
    body(procedure) {
      const isPlain = procedure !== null && procedure.row === null;
      const list = `coalesce(json_agg(page.${isPlain ? PLAIN_VALUE : '*'}), '[]')`;
      return `${stripsNulls ? `json_strip_nulls(${list})` : list}::text`;
    },
    finish: (body, plan) => (isSingle || plan.procedure?.returnsSet === false ? body.slice(1, -1) : body),
  };
}

const CSV: Format = {
  type: 'text/csv',
  isSingle: false,
  body: () =>
    `coalesce(string_agg(substring((page.*)::text from 2 for length((page.*)::text) - 2), e'\\n'), '')`,
  finish: (body, plan) => `${plan.selection!.names.join(',')}\n${body}`,
};
