import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import { createClient, type SupabaseClient, type WebSocketLikeConstructor } from '@supabase/supabase-js';
import { WebSocket } from 'ws';

import type { Backend } from '../local/backend';
import type { Database } from '../local/database';
import { localBackend } from '../local/localBackend';
import { restService } from '../local/rest/service';
import { Tokens } from '../local/tokens';
import { Connections } from '../production/connections';
import { functionsService } from '../server/functions/service';
import { Refusal } from '../server/requests';
import { addressOf, connect } from './postgres/server';

const ADDRESS = 'http://encounters.test';

/**
 * A copy of the demo firm on a real PostgreSQL server. People's requests run at the same time, each with a connection of its
 * own, and tests use the published client as everywhere else.
 */
export class Firm {
  readonly #backend: Backend;
  readonly #connections: Connections;
  readonly #services = { '/rest/v1/': restService(), '/functions/v1/': functionsService() };

  private constructor(
    readonly name: string,
    folder: string,
  ) {
    const connections = new Connections(addressOf(process.env.POSTGRES_FOLDER!, 'postgres', name));
    this.#connections = connections;
    const database = connections as unknown as Database;
    this.#backend = localBackend({ database, tokens: new Tokens(folder), folder });
    this.#backend.origin = ADDRESS;
  }

  static async open(): Promise<Firm> {
    const name = `firm_${process.pid}_${Date.now()}`;
    await onServer(`create database ${name} template firm`);
    return new Firm(name, mkdtempSync(path.join(tmpdir(), 'sentrova-firm-')));
  }

  async signedIn(email: string): Promise<SupabaseClient> {
    const [person] = await this.query<{ id: string }>('select id from auth.users where email = $1', [email]);
    if (!person) throw new Error(`Nobody has the address ${email}`);
    const { tokens } = this.#backend;
    return this.#client(tokens.sign({ sub: person.id, email, role: 'authenticated' }, 3600));
  }

  /** The published client with the service key, which no policies restrict. */
  serviceClient(): SupabaseClient {
    return this.#client(this.#backend.tokens.serviceKey);
  }

  /** Runs a query that no access rules restrict. */
  async query<Row = Record<string, unknown>>(text: string, values?: unknown[]): Promise<Row[]> {
    return this.#connections.asOwner(async (sql) => (await sql.query<Row>(text, values)).rows);
  }

  /**
   * Starts these requests one after the other while the query `locking` holds its locks, and releases the locks once each
   * request waits or has ended. So the requests collide on machines of any speed. The first request goes on first, the
   * others in any order.
   */
  async meet<Answer>(locking: string, requests: (() => PromiseLike<Answer>)[]): Promise<Answer[]> {
    return this.#connections.asOwner(async (sql) => {
      await sql.query(locking);
      const begun: Promise<Answer>[] = [];
      let underWay = 0;
      for (const request of requests) {
        underWay++;
        const answer = Promise.resolve(request()).finally(() => underWay--);
        begun.push(answer);
        // Requests that don't need the locked rows may have ended already.
        while ((await this.#countWaiting()) < underWay) await wait(2);
      }
      await sql.query('commit');
      return Promise.all(begun);
    });
  }

  async #countWaiting(): Promise<number> {
    const [waiting] = await this.query<{ count: number }>(
      `select count(*)::int as count from pg_stat_activity
       where datname = current_database() and wait_event_type = 'Lock'`,
    );
    return waiting!.count;
  }

  async close(): Promise<void> {
    await this.#connections.close();
    await onServer(`drop database ${this.name} with (force)`);
    rmSync(this.#backend.folder, { recursive: true, force: true });
  }

  #client(token: string): SupabaseClient {
    return createClient(ADDRESS, token, {
      auth: { persistSession: false, autoRefreshToken: false },
      realtime: { transport: WebSocket as unknown as WebSocketLikeConstructor },
      global: {
        headers: { authorization: `Bearer ${token}` },
        fetch: (input, init) => this.#answer(new Request(input, init)),
      },
    });
  }

  async #answer(request: Request): Promise<Response> {
    const { pathname } = new URL(request.url);
    const service = Object.entries(this.#services).find(([prefix]) => pathname.startsWith(prefix))![1];
    try {
      return await service(request, this.#backend);
    } catch (error) {
      if (error instanceof Refusal) return error.response;
      throw error;
    }
  }
}

async function onServer(statement: string): Promise<void> {
  const server = await connect(process.env.POSTGRES_FOLDER!, 'platform', 'postgres');
  await server.query(statement);
  await server.end();
}
