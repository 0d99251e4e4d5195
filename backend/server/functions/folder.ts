import { existsSync, readdirSync } from 'node:fs';
import path from 'node:path';

interface FunctionFile<Call> {
  default: (call: Call) => unknown;
  /** Whether a workflow of the imitated legacy service can be called without a token. */
  isPublic?: boolean;
  /** Whether the server itself calls the function every minute. Nobody else can. */
  everyMinute?: boolean;
}

/** The function's file, loaded when it is first asked for; null when the folder has none of this name. */
export function findFunction<Call>(folder: string, name: string): FunctionFile<Call> | null {
  if (!existsSync(folder)) return null;
  const file = readdirSync(folder).find((entry) => entry === `${name}.ts` && !entry.endsWith('.test.ts'));
  // eslint-disable-next-line @typescript-eslint/no-require-imports -- which file, is known only now
  return file ? (require(path.join(folder, file)) as FunctionFile<Call>) : null;
}
