import { createHmac, randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';

import type { FunctionBackend } from '../server/functionBackend';
import { FunctionFailure, RefusedForGood } from '../server/functions/call';
import { parseForm } from '../server/json';
import { writeText } from '../server/outside/letters';
import type { Outside } from '../server/outside/outside';
import { storePicture, type ReceivedPicture } from '../server/outside/receivedPicture';
import { json, type Service } from '../server/requests';
import { SERVICE } from '../server/tokens';
import { askService, failInside } from './askService';
import type { Settings } from './settings';
import { isSame } from './tokens';

const NAME = 'The telephone service';
const LONGEST_MS = 10_000;
const LOOK_EVERY_MS = 10 * 60_000;
const A_DAY_MS = 86_400_000;
/** A report can come before the transaction has ended in which the text was sent. */
const REPORT_TRIES = 6;
/** Twilio can bring a text some seconds before it has the pictures, and waits 15 seconds for the answer. */
const PICTURE_PAUSES_MS = [1_000, 3_000];

const NO_TEXTS = 'This phone can’t get texts. Call them instead.';
/** Twilio's codes that are about the phone or the text. All others are about the firm's account. */
const REFUSALS: Partial<Record<number, string>> = {
  21211: 'Invalid phone number.',
  21408: 'We can’t text numbers in this country.',
  21610: 'This number has opted out of texts. Call them instead.',
  21612: NO_TEXTS,
  21614: NO_TEXTS,
  21617: 'A text can have up to 1,600 characters.',
};

interface Refusal {
  code: number;
  message: string;
  more_info: string;
}

interface ReceivedText {
  sid: string;
  from: string;
  body: string;
  /** How many pictures came with it. */
  num_media: string;
}

interface ListedText extends ReceivedText {
  date_sent: string;
}

interface ListedPicture {
  uri: string;
  content_type: string;
}

interface ListOfTexts {
  messages: ListedText[];
  next_page_uri: string | null;
}

export interface Telephone extends Pick<Outside, 'text' | 'call'> {
  /** Takes what Twilio brings to /phone: texts from outside, and reports on the firm's own. */
  page: Service<FunctionBackend>;
  /** Takes the texts that came while no server could. Twilio brings each only once. Returns what ends this. */
  startLooking(backend: FunctionBackend): () => void;
}

/** Texts and calls phones by Twilio, and takes their texts. */
export function connectTelephone(
  { account, secret, number, url }: NonNullable<Settings['telephone']>,
  origin: string,
): Telephone {
  const headers = { authorization: `Basic ${Buffer.from(`${account}:${secret}`).toString('base64')}` };
  const records = `/2010-04-01/Accounts/${account}`;

  async function ask<Answer>(path: string, body?: URLSearchParams): Promise<Answer> {
    const method = body ? 'POST' : 'GET';
    const question = { method, headers, body, longestMs: LONGEST_MS };
    const { isDone, told } = await askService(NAME, url + path, question);
    if (isDone) return told as Answer;
    const { code, message, more_info } = told as Refusal;
    const sentence = REFUSALS[code];
    if (sentence) throw new RefusedForGood(sentence);
    return failInside(`${NAME} refused this.`, `${code} ${message} ${more_info}`);
  }

  const reportTo = (id: string) => `${origin}/phone?id=${id}`;

  async function take(backend: FunctionBackend, { sid, from, body, num_media }: ReceivedText): Promise<void> {
    const count = Number(num_media);
    const pictures = count > 0 ? await takePictures(backend, sid, count) : [];
    await backend.database.as(SERVICE, async (sql) => {
      const { rows } = await sql.query<{ reply: string | null }>(
        'select texting.take($1, $2, $3, $4) as reply',
        [sid, from, body, JSON.stringify(pictures)],
      );
      const { reply } = rows[0]!;
      if (reply) await writeText(sql, { to: from, text: reply });
    });
  }

  async function takePictures(
    backend: FunctionBackend,
    sid: string,
    count: number,
  ): Promise<ReceivedPicture[]> {
    const { media_list } = await askUntil(
      () => ask<{ media_list: ListedPicture[] }>(`${records}/Messages/${sid}/Media.json`),
      ({ media_list }) => media_list.length >= count,
    );
    const textId = randomUUID();
    const pictures = await Promise.all(media_list.map((listed) => takePicture(backend, textId, listed)));
    return pictures.filter((picture) => picture !== null);
  }

  /** Null for a file that can't be had or stored. The text arrives without it, too. */
  async function takePicture(backend: FunctionBackend, textId: string, { uri, content_type }: ListedPicture) {
    try {
      const address = url + uri.replace(/\.json$/, '');
      const file = await askUntil(
        () => fetch(address, { headers, signal: AbortSignal.timeout(LONGEST_MS) }),
        ({ status }) => status !== 404,
      );
      if (!file.ok) throw new FunctionFailure(file.status, `${NAME} doesn’t have it`);
      return await storePicture(backend, textId, Buffer.from(await file.arrayBuffer()), content_type);
    } catch (error) {
      if (!(error instanceof FunctionFailure) || error.status >= 500 || error.status === 429) throw error;
      console.error(`A file (${content_type}) was left out of a text:`, error.message);
      return null;
    }
  }

  async function takeMissing(backend: FunctionBackend): Promise<void> {
    const { database } = backend;
    await database.as(SERVICE, (sql) =>
      sql.query("insert into texting.taken values ('begun') on conflict do nothing"),
    );
    const since = `${new Date(Date.now() - A_DAY_MS).toISOString().slice(0, 19)}Z`;
    const texts: ListedText[] = [];
    const search = new URLSearchParams({ To: number, 'DateSent>': since, PageSize: '1000' });
    let path: string | null = `${records}/Messages.json?${search}`;
    while (path) {
      const page: ListOfTexts = await ask(path);
      texts.push(...page.messages);
      path = page.next_page_uri;
    }
    const listed = texts.map(({ sid, date_sent }) => ({ sid, sent_at: new Date(date_sent) }));
    const { rows } = await database.as(SERVICE, (sql) =>
      sql.query<{ sid: string }>('select texting.missing($1) as sid', [JSON.stringify(listed)]),
    );
    for (const { sid } of rows) {
      const missing = texts.find((text) => text.sid === sid)!;
      await take(backend, missing).catch((error) => console.error(`The text ${sid} wasn’t taken:`, error));
    }
  }

  return {
    async text({ id, to, text, link, pictures = [] }) {
      const form = new URLSearchParams({ From: number, To: to });
      if (text || link) form.set('Body', [text, link].filter(Boolean).join(' '));
      for (const picture of pictures) form.append('MediaUrl', picture);
      if (id) form.set('StatusCallback', reportTo(id));
      await ask(`${records}/Messages.json`, form);
      return 'queued';
    },

    async call({ id, to, from }) {
      if (!from) throw new FunctionFailure(409, 'Add your phone number to your profile first.');
      const Twiml = `<Response><Dial callerId="${number}">${to}</Dial></Response>`;
      const form = { From: number, To: from, Twiml, StatusCallback: reportTo(id) };
      await ask(`${records}/Calls.json`, new URLSearchParams(form));
    },

    async page(request, backend) {
      const { search, searchParams } = new URL(request.url);
      const form = parseForm(await request.text());
      // The address that arrives at a server behind a proxy may be another one.
      const signature = signatureOf(`${origin}/phone${search}`, form, secret);
      if (!isSame(request.headers.get('x-twilio-signature') ?? '', signature)) {
        return json({ message: 'Only the telephone service may ask this' }, 403);
      }
      const { MessageSid: sid = form.CallSid, MessageStatus: outcome = form.CallStatus } = form;
      const id = searchParams.get('id');
      if (id) await noteOutcome(backend, [id, sid, outcome]);
      else await take(backend, { sid: sid!, from: form.From!, body: form.Body!, num_media: form.NumMedia! });
      return new Response('<Response/>', { headers: { 'content-type': 'text/xml' } });
    },

    startLooking(backend) {
      const look = () =>
        takeMissing(backend).catch((error: Error) =>
          console.error('Nobody knows whether texts are missing:', error.message),
        );
      void look();
      const timer = setInterval(look, LOOK_EVERY_MS);
      return () => clearInterval(timer);
    },
  };
}

/** Asks again after each pause until the answer has what is looked for. Returns the last answer. */
async function askUntil<Answer>(
  ask: () => Promise<Answer>,
  isThere: (answer: Answer) => boolean,
): Promise<Answer> {
  for (const pause of PICTURE_PAUSES_MS) {
    const answer = await ask();
    if (isThere(answer)) return answer;
    await wait(pause);
  }
  return ask();
}

async function noteOutcome({ database }: FunctionBackend, report: unknown[]): Promise<void> {
  for (let tries = 1; tries <= REPORT_TRIES; tries++) {
    const { rows } = await database.as(SERVICE, (sql) =>
      sql.query<{ is_noted: boolean }>('select texting.note_outcome($1, $2, $3) as is_noted', report),
    );
    if (rows[0]!.is_noted) return;
    await wait(1_000);
  }
}

/** How Twilio signs what it sends: over the address, and each field's name and value in the order of the names. */
export function signatureOf(address: string, form: Record<string, string>, secret: string): string {
  const fields = Object.keys(form).sort();
  const signed = address + fields.map((name) => name + form[name]).join('');
  return createHmac('sha1', secret).update(signed).digest('base64');
}
