import path from 'node:path';

import { answerWith, FunctionFailure, startCall, type Call } from '../../server/functions/call';
import { findFunction } from '../../server/functions/folder';
import { bearerOf, pathParts, type Service } from '../../server/requests';
import type { Backend } from '../backend';
import { answerRecords } from './records';
import { userOfToken } from './sessions';

const WORKFLOWS = path.join(__dirname, 'workflows');

/** The call of a workflow; its caller is the legacy id of the person whose token came with it. */
export type WorkflowCall = Call<string>;

export type PublicWorkflowCall = Call<null>;

/** The legacy service: workflows under `wf`, records under `obj`. */
export function legacyService(): Service<Backend> {
  return (request, backend) =>
    answerWith(
      async () => {
        const [door, name, id, ...rest] = pathParts(request, '/api/1.1/') ?? [];
        if (door === 'wf' && name && !id) return runWorkflow(name, request, backend);
        if (door === 'obj' && name && rest.length === 0) {
          return answerRecords(name, id, await tokenHolder(request, backend), request, backend);
        }
        throw new FunctionFailure(404, 'There is nothing at this address');
      },
      (message, statusCode) => ({ statusCode, message }),
    );
}

async function runWorkflow(name: string, request: Request, backend: Backend): Promise<unknown> {
  const file = findFunction<Call<string | null>>(WORKFLOWS, name);
  if (!file) throw new FunctionFailure(404, `There is no workflow ${name}`);
  const caller = file.isPublic ? null : await tokenHolder(request, backend);
  return file.default(await startCall(request, backend, caller));
}

async function tokenHolder(request: Request, { database }: Backend): Promise<string> {
  const token = bearerOf(request);
  const userId = token && (await database.asOwner((sql) => userOfToken(sql, token)));
  if (!userId) throw new FunctionFailure(401, 'The token is missing, wrong or expired');
  return userId;
}
