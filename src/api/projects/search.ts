import { containsText } from '@/lib/text/containsText';
import { getDataClient } from '@/services/supabaseData';

const MAX_FOUND = 20;

/** What clients have ordered, by a whole project number or by a part of the project's or the client's name. */
export async function searchProjects(text: string) {
  const query = getDataClient()
    .from('projects_view')
    .select('id, project_number, project_name, client_name, state_abbr')
    .limit(MAX_FOUND);
  const number = Number.parseInt(text, 10);
  const { data, error } = await (String(number) === text
    ? query.eq('project_number', number)
    : query.or(containsText(['project_name', 'client_name'], text)));
  if (error) throw error;
  return data;
}
