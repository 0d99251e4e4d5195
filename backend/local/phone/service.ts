import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { pageResponse } from '../../pages/kit/document';
import { html } from '../../pages/kit/html';
import { isRecord } from '../../server/json';
import { storePicture } from '../../server/outside/receivedPicture';
import { json, readJson, Refusal } from '../../server/requests';
import { SERVICE } from '../../server/tokens';
import type { Backend } from '../backend';

const SCRIPT = readFileSync(path.join(__dirname, 'browser.js'), 'utf8');
const FILE = /^data:([\w.+-]+\/[\w.+-]+);base64,/;

/** Stands in for a phone outside that exchanges texts with the firm. People use its page, tests its requests. */
export async function phoneService(request: Request, backend: Backend): Promise<Response> {
  if (request.method === 'POST') return json(await receive(await readJson(request), backend));
  const number = new URL(request.url).searchParams.get('number');
  if (number) return json(await textsOf(number, backend));
  return pageResponse({ title: 'A phone outside', content: PAGE, script: SCRIPT });
}

/** The phone's texts with the office and with care teams, and the addresses of their pictures. */
async function textsOf(number: string, { database }: Backend) {
  const { rows } = await database.as(SERVICE, (sql) =>
    sql.query(
      `select l.direction = 'inbound' as "isSent", coalesce(l.body, '') as text, l.created_at as at,
         array(select public_url from communication_log_media where communication_log_id = l.id) as pictures
       from communication_logs l where l.phone = $1 and l.channel = 'sms' and l.direction <> 'system'
       union all
       select m.sender_name is not null, m.text, m.created_at,
         array(select url from attachments where message_id = m.id)
       from chat.announced_messages a join messages m on m.id = a.message_id where a.phone = $1
       order by at`,
      [number],
    ),
  );
  return rows;
}

/** Takes a text from the phone, with pictures as data URLs. Returns the automatic reply. */
async function receive(sent: unknown, backend: Backend) {
  const { from, text = '', pictures = [] } = isRecord(sent) ? sent : {};
  if (typeof from !== 'string' || !/^\+\d{8,15}$/.test(from)) {
    throw new Refusal(400, { message: 'from is a number such as +12125550101' });
  }
  const textId = randomUUID();
  const media = await Promise.all((pictures as string[]).map((picture) => keep(textId, picture, backend)));
  const { rows } = await backend.database.as(SERVICE, (sql) =>
    sql.query<{ reply: string | null; isStop: boolean }>(
      'select texting.receive($1, $2, $3) as reply, texting.is_stop($2) as "isStop"',
      [from, String(text), JSON.stringify(media)],
    ),
  );
  const { reply, isStop } = rows[0]!;
  if (isStop) backend.mailbox.optedOut.add(from);
  else if (/^\W*start[^\w?]*$/i.test(String(text))) backend.mailbox.optedOut.delete(from);
  return { reply };
}

async function keep(textId: string, picture: string, backend: Backend) {
  const [beginning, contentType] = FILE.exec(picture) ?? [];
  if (!beginning || !contentType) throw new Refusal(400, { message: 'A picture is a data address' });
  return storePicture(backend, textId, Buffer.from(picture.slice(beginning.length), 'base64'), contentType);
}

const PAGE = html`<main>
  <h1>A phone outside</h1>
  <p>
    It texts with the firm, as a member of staff, a client or a stranger would. After "STOP", nobody can text
    it until it sends "START".
  </p>
  <form id="write">
    <label>Its number <input name="from" value="+12125550101" required /></label>
    <div id="texts" role="log"></div>
    <label>Text <textarea name="text" rows="3"></textarea></label>
    <label class="button">Pictures <input type="file" name="pictures" accept="image/*" multiple /></label>
    <button class="main">Send</button>
  </form>
</main>`;
