import { askProject } from '../server/functions/askProject';
import type { FunctionCall } from '../server/functions/call';

export const everyMinute = true;

/** Deletes what care teams have said about patients who left long ago. */
export default async function expireCareTeamChats({ backend, asService }: FunctionCall) {
  const files = await asService((sql) =>
    sql.query<{ path: string }>('select path from old_care_team_files() path'),
  );
  if (files.rows.length > 0) {
    const prefixes = files.rows.map(({ path }) => decodeURIComponent(path));
    await askProject(backend, 'DELETE', 'storage/v1/object/chat-attachments', { body: { prefixes } });
  }
  const { rows } = await asService((sql) =>
    sql.query<{ deleted: number }>('select delete_old_care_team_chats() as deleted'),
  );
  return { deleted: rows[0]!.deleted };
}
