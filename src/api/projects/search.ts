import { containsText } from '@/lib/text/containsText';
import { getDataClient } from '@/services/supabaseData';

const MAX_FOUND = 20;

/** A project's state and number, as in NY-1044. */
const NAMED = /^([a-z]{2})-(\d{1,9})$/i;

/** What clients have ordered, by a whole project number or by a part of the project's or the client's name. */
export async function searchProjects(text: string) {
  const query = getDataClient()
    .from('projects_view')
    .select('id, project_number, project_name, client_name, state_abbr')
    .limit(MAX_FOUND);
  const [, state, digits = text] = NAMED.exec(text) ?? [];
  const number = Number.parseInt(digits, 10);
  const wanted =
    String(number) === digits
      ? query.eq('project_number', number)
      : query.or(containsText(['project_name', 'client_name'], text));
  const { data, error } = await (state ? wanted.eq('state_abbr', state.toUpperCase()) : wanted);
  if (error) throw error;
  return data;
}
