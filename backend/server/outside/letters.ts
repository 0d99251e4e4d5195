import type { FunctionBackend, Sql } from '../functionBackend';
import { FunctionFailure, RefusedForGood } from '../functions/call';
import { SERVICE } from '../tokens';
import type { Mail, Outside, Text } from './outside';

const EVERY_MS = 2_000;

type Letter = { kind: 'mail'; message: Mail } | { kind: 'text'; message: Text };

/** Has the server send this mail within seconds, once the transaction has been committed. */
export function writeLetter(sql: Sql, mail: Mail): Promise<void> {
  return keep(sql, { kind: 'mail', message: mail }, '2 days');
}

/** Has the server send this text, for which nobody waits. After an hour it isn't worth sending any more. */
export function writeText(sql: Sql, text: Text): Promise<void> {
  return keep(sql, { kind: 'text', message: text }, '1 hour');
}

async function keep(sql: Sql, { kind, message }: Letter, lasts: string): Promise<void> {
  await sql.query(
    'insert into letters.waiting (kind, message, ends_at) values ($1, $2, now() + $3::interval)',
    [kind, JSON.stringify(message), lasts],
  );
}

/** Sends what waits, every few seconds. Several servers can do so at once. Returns what ends it after the current letter. */
export function startSendingLetters(backend: FunctionBackend): () => Promise<void> {
  let isEnded = false;
  let sending = Promise.resolve();
  const timer = setInterval(() => {
    sending = sending.then(async () => {
      if (!isEnded) await sendLetters(backend, () => isEnded).catch(report);
    });
  }, EVERY_MS);
  return () => {
    isEnded = true;
    clearInterval(timer);
    return sending;
  };
}

/** Sends the letters that wait, until there are no more or one fails. */
export async function sendLetters(backend: FunctionBackend, isEnded = () => false): Promise<void> {
  await backend.database.as(SERVICE, (sql) => sql.query('delete from letters.waiting where ends_at < now()'));
  while (!isEnded() && (await sendNext(backend))) {
    // The next letter has a transaction of its own: what was sent stays sent.
  }
}

async function sendNext({ database, outside }: FunctionBackend): Promise<boolean> {
  return database.as(SERVICE, async (sql) => {
    const { rows } = await sql.query<Letter & { id: number }>(
      `select id, kind, message from letters.waiting where next_try_at <= now()
       order by next_try_at, id limit 1 for update skip locked`,
    );
    const [letter] = rows;
    if (!letter) return false;
    const isDone = await send(outside, letter);
    await sql.query(
      isDone
        ? 'delete from letters.waiting where id = $1'
        : "update letters.waiting set next_try_at = now() + interval '1 minute' where id = $1",
      [letter.id],
    );
    return isDone;
  });
}

/** False if the letter must be tried again. */
async function send(outside: Outside, letter: Letter): Promise<boolean> {
  try {
    await (letter.kind === 'mail' ? outside.mail(letter.message) : outside.text(letter.message));
    return true;
  } catch (error) {
    // What this server can't do was named at its start.
    if (!(error instanceof FunctionFailure && error.status === 501)) report(error);
    return error instanceof RefusedForGood;
  }
}

function report(error: unknown): void {
  console.error('A letter was not sent:', error instanceof Error ? error.message : error);
}
