import type { WorkflowCall } from '../service';

/** Hands out the number for a new project. */
export default async function createProject({ caller, asService }: WorkflowCall) {
  const { rows } = await asService((sql) =>
    sql.query<{ project_number: number }>('select legacy.next_project_number($1) as project_number', [
      caller,
    ]),
  );
  return rows[0];
}
