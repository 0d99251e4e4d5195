import { askProject } from '../server/functions/askProject';
import type { FunctionCall } from '../server/functions/call';

export const everyMinute = true;

/** The file store deletes no more at once. */
const MOST_FILES = 1000;

/** Deletes what care teams have said about patients who left long ago. */
export default async function expireCareTeamChats({ backend, asService }: FunctionCall) {
  const files = await asService((sql) =>
    sql.query<{ path: string }>('select path from old_care_team_files() path'),
  );
  const paths = files.rows.map(({ path }) => decodeURIComponent(path));
  for (let first = 0; first < paths.length; first += MOST_FILES) {
    const prefixes = paths.slice(first, first + MOST_FILES);
    await askProject(backend, 'DELETE', 'storage/v1/object/chat-attachments', { body: { prefixes } });
  }
  const { rows } = await asService((sql) =>
    sql.query<{ deleted: number }>('select delete_old_care_team_chats() as deleted'),
  );
  return { deleted: rows[0]!.deleted };
}
