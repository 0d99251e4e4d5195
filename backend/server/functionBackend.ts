import type { Outside } from './outside/outside';
import type { Identity, TokenFault } from './tokens';

/** What server functions and pages see of the back end that runs them: the local one, or a firm's own server. */
export interface FunctionBackend {
  database: Transactions;
  tokens: ProjectTokens;
  /** All that leaves the building. */
  outside: Outside;
  // These addresses have no slash at the end.
  /** Where functions and pages answer. */
  origin: string;
  /** Where accounts and files are. Functions ask it by `askProject`. */
  project: string;
  /** Where the legacy service's workflows answer. */
  legacy: string;
}

export interface Sql {
  query<Row = Record<string, unknown>>(
    text: string,
    values?: unknown[],
  ): Promise<{ rows: Row[]; affectedRows?: number }>;
}

/** Each piece of work is a transaction of its own: all or nothing. */
export interface Transactions {
  /** Runs the work as this caller sees the database; policies and procedures can read the claims and the headers. */
  as<Result>(identity: Identity, work: (sql: Sql) => Promise<Result>, headers?: Headers): Promise<Result>;
  /** Runs the work as the owner of the tables, whom no access rules restrict. */
  asOwner<Result>(work: (sql: Sql) => Promise<Result>): Promise<Result>;
}

export interface ProjectTokens {
  readonly serviceKey: string;
  /** The identity that a token or a key stands for, or why it stands for none. */
  read(token: string): Identity | TokenFault | Promise<Identity | TokenFault>;
  /** Makes the token with which an administrator sees the app as somebody else. */
  sign(claims: object, secondsToLive: number): string;
}

/** Gives the transaction the rights of this caller, until it ends. */
export async function actAs(sql: Sql, { role, claims }: Identity, headers?: Headers): Promise<void> {
  await sql.query(
    `select set_config('role', $1, true), set_config('request.jwt.claims', $2, true),
       set_config('request.headers', $3, true)`,
    [role, JSON.stringify(claims), JSON.stringify(Object.fromEntries(headers ?? []))],
  );
}
