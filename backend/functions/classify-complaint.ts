import { textIn, type FunctionCall } from '../server/functions/call';
import { activeColleague } from './people/caller';

interface Complaint {
  label: string;
  likeness: number;
}

const SURE = 0.7;
const LIKELY = 0.45;
const POSSIBLE = 0.25;
const MOST_ALTERNATIVES = 3;

/** Finds the complaints of charts whose words are most like what somebody has described. */
export default async function classifyComplaint(call: FunctionCall) {
  await activeColleague(call);
  const text = textIn(call.body, 'text').slice(0, 500);
  const { rows } = await call.asCaller((sql) =>
    sql.query<Complaint>(
      `select label, greatest(extensions.similarity(label, $1), extensions.word_similarity(label, $1),
         extensions.word_similarity($1, label)) as likeness
       from chief_complaints where is_active and patient_type = $2
       order by likeness desc, extensions.similarity(label, $1) desc, sort_order limit $3`,
      [text, call.body.patient_type === 'injured' ? 'injured' : 'sick', MOST_ALTERNATIVES + 1],
    ),
  );
  // An exact match leaves no alternatives: somebody who says "stroke" doesn't mean a heat stroke.
  const isNamed = rows[0]?.label.toLowerCase() === text.trim().toLowerCase();
  const found = isNamed ? rows.slice(0, 1) : rows.filter(({ likeness }) => likeness >= POSSIBLE);
  const best = found[0]?.likeness ?? 0;
  const labels = found.map(({ label }) => label);
  if (best < LIKELY) {
    return {
      match: null,
      confidence: 'low',
      alternatives: labels.slice(0, MOST_ALTERNATIVES),
      suggestion: 'Please select a complaint from the list.',
    };
  }
  const [match, ...alternatives] = labels;
  return { match, confidence: best >= SURE ? 'high' : 'medium', alternatives, suggestion: match };
}
