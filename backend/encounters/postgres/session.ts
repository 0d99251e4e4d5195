import { once } from 'node:events';
import { createConnection, type Socket } from 'node:net';
import path from 'node:path';

import { messages, parse, protocol, types } from '@electric-sql/pglite';

import type { Sql } from '../../server/database';

type Message = Parameters<Parameters<InstanceType<typeof protocol.Parser>['parse']>[1]>[0];

const TEXT_ARRAY = 1009;
const UUID_ARRAY = 2951;
const parsers = {
  ...types.parsers,
  [TEXT_ARRAY]: (text: string) => types.arrayParser(text, String, TEXT_ARRAY),
  [UUID_ARRAY]: (text: string) => types.arrayParser(text, String, UUID_ARRAY),
};

/** One of many connections to a PostgreSQL server. It does one thing at a time. */
export class Session implements Sql {
  readonly #socket: Socket;
  readonly #parser = new protocol.Parser();
  #received: Message[] = [];
  #tellEnd: (end: Error | null) => void = () => {};

  private constructor(socket: Socket) {
    this.#socket = socket;
    socket.on('data', (data) => this.#parser.parse(data as Uint8Array, (message) => this.#take(message)));
    socket.on('close', () => this.#tellEnd(new Error('The server ended the connection')));
  }

  /** `folder` is the one with the server's socket. */
  static async open(folder: string, user: string, database: string): Promise<Session> {
    const socket = createConnection(path.join(folder, '.s.PGSQL.5432'));
    await once(socket, 'connect');
    const session = new Session(socket);
    await session.#send(protocol.serialize.startup({ user, database }));
    return session;
  }

  async query<Row = Record<string, unknown>>(text: string, values: unknown[] = []) {
    const { parse: prepare, bind, describe, execute, sync } = protocol.serialize;
    const answer = await this.#send(
      prepare({ text }),
      bind({ values: values.map(written) }),
      describe({ type: 'P' }),
      execute({}),
      sync(),
    );
    const [result] = parse.parseResults(answer, parsers);
    return { rows: (result?.rows ?? []) as Row[], affectedRows: result?.affectedRows };
  }

  /** Runs any number of statements. */
  async run(script: string): Promise<void> {
    await this.#send(protocol.serialize.query(script));
  }

  async close(): Promise<void> {
    if (this.#socket.closed) return;
    this.#socket.end(protocol.serialize.end());
    await once(this.#socket, 'close');
  }

  #send(...requests: Uint8Array[]): Promise<Message[]> {
    this.#received = [];
    const ended = new Promise<Message[]>((resolve, reject) => {
      this.#tellEnd = (end) => (end ? reject(end) : resolve(this.#received));
    });
    this.#socket.write(Buffer.concat(requests));
    return ended;
  }

  #take(message: Message): void {
    this.#received.push(message);
    if (message.name !== 'readyForQuery') return;
    const fault = this.#received.find((received) => received instanceof messages.DatabaseError);
    this.#tellEnd((fault as Error | undefined) ?? null);
  }
}

function written(value: unknown): string | null {
  if (value === null || value === undefined) return null;
  if (value instanceof Date) return value.toISOString();
  if (Array.isArray(value)) return types.arraySerializer(value, undefined, TEXT_ARRAY);
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}
