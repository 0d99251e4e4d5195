import type { FunctionBackend } from '../server/functionBackend';
import type { Database } from './database';
import type { Mailbox } from './outside/mailbox';
import type { Tokens } from './tokens';

/** What all services of the local back end share. */
export interface Backend extends FunctionBackend {
  database: Database;
  tokens: Tokens;
  mailbox: Mailbox;
  /** The data folder. Besides the tables, it holds files such as uploads. */
  folder: string;
}
