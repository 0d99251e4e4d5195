import path from 'node:path';

import type { FunctionBackend } from '../functionBackend';
import { identify, json, type Service } from '../requests';
import { answerWith, FunctionFailure, startCall, type FunctionCall } from './call';
import { findFunction } from './folder';

export const FUNCTIONS = path.join(__dirname, '../../functions');

/** Runs the server functions, one file each. */
export function functionsService(folder = FUNCTIONS): Service<FunctionBackend> {
  return async (request, backend) => {
    const caller = await identify(request, backend.tokens);
    const name = new URL(request.url).pathname.replace('/functions/v1/', '');
    return answerWith(
      async () => {
        const file = findFunction<FunctionCall>(folder, name);
        if (!file) return json({ code: 'NOT_FOUND', message: 'Requested function was not found' }, 404);
        if (file.everyMinute && caller.role !== 'service_role') {
          throw new FunctionFailure(403, 'Only the server itself does this');
        }
        const call = await startCall(request, backend, caller);
        return file.default({ ...call, asCaller: (work) => backend.database.as(caller, work) });
      },
      (error) => ({ error }),
    );
  };
}
