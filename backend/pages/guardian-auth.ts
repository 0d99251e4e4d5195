import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { askProject } from '../server/functions/askProject';
import { FunctionFailure, textIn } from '../server/functions/call';
import type { PageCall } from '../server/pages';

import { consentForm, type ConsentRequest } from './guardian/consentForm';
import { noticeFor, type SentLink } from './guardian/notices';
import { htmlResponse, pageResponse } from './kit/document';

const SCRIPT = readFileSync(path.join(__dirname, 'guardian/browser.js'), 'utf8');
const PHOTOS = 'storage/v1/object/guardian-id-uploads';
const PICTURE = /^data:image\/(png|jpeg);base64,[A-Za-z0-9+/]+={0,2}$/;

/** The page on which a minor's guardian gives consent. They were sent its link, or have scanned it. */
export default async function guardianPage(call: PageCall): Promise<Response> {
  const token = typeof call.body.token === 'string' ? call.body.token : '';
  const request = await openRequest(call, token);
  if (call.request.method === 'POST') {
    if (request) await answer(call, token, request.id);
    const link = await sentLink(call, token);
    return htmlResponse(noticeFor(link, link !== undefined && isAnotherAnswer(call.body, link)));
  }
  if (!request) {
    return pageResponse({ title: 'Guardian consent', content: noticeFor(await sentLink(call, token)) });
  }
  const content = consentForm(request);
  return pageResponse({ title: 'Your consent is needed', content, script: SCRIPT });
}

async function openRequest({ asService }: PageCall, token: string): Promise<ConsentRequest | undefined> {
  const { rows } = await asService((sql) =>
    sql.query<ConsentRequest>('select * from guardian_request($1)', [token]),
  );
  return rows[0];
}

async function sentLink({ asService }: PageCall, token: string): Promise<SentLink | undefined> {
  const { rows } = await asService((sql) =>
    sql.query<SentLink>(
      `select g.status, g.authorize_treatment, g.authorize_transport, g.custody_contact, g.completion_method
       from guardian_authorizations g join charts c on c.id = g.chart_id and c.is_deleted is not true
       where g.sms_link_token = $1`,
      [token],
    ),
  );
  return rows[0];
}

/**
 * Whether this answer differs from the stored one. The guardian may have been told that their first answer failed. Who picks
 * the patient up is asked only if they aren't taken to a hospital.
 */
function isAnotherAnswer(body: PageCall['body'], link: SentLink): boolean {
  const decisions = [link.authorize_treatment, link.authorize_transport].map((may) => (may ? 'yes' : 'no'));
  if (decisions.join() !== [body.treatment, body.transport].join()) return true;
  return body.transport === 'no' && trimmed(body.custody) !== trimmed(link.custody_contact);
}

const trimmed = (text: unknown) => String(text ?? '').trim();

async function answer(call: PageCall, token: string, requestId: string): Promise<void> {
  const { body } = call;
  const signature = pictureIn(body, 'signature');
  const mayTransport = yesOrNo(body, 'transport');
  const photo = body.photo ? await keepPhoto(call, requestId, pictureIn(body, 'photo')) : null;
  const answers = [
    token,
    textIn(body, 'name'),
    textIn(body, 'relationship'),
    yesOrNo(body, 'treatment'),
    mayTransport,
    mayTransport ? null : textIn(body, 'custody'),
    signature,
    photo,
  ];
  let isTaken = false;
  try {
    const { rows } = await call.asService((sql) =>
      sql.query<{ taken: boolean }>(
        'select answer_guardian_request($1, $2, $3, $4, $5, $6, $7, $8) as taken',
        answers,
      ),
    );
    isTaken = rows[0]!.taken;
  } finally {
    if (photo && !isTaken) await dropPhoto(call, photo);
  }
}

function yesOrNo(body: PageCall['body'], field: string): boolean {
  const value = textIn(body, field);
  if (value !== 'yes' && value !== 'no') throw new FunctionFailure(400, `${field} is yes or no`);
  return value === 'yes';
}

function pictureIn(body: PageCall['body'], field: string): string {
  const picture = textIn(body, field);
  if (!PICTURE.test(picture)) throw new FunctionFailure(400, `${field} isn't a picture`);
  return picture;
}

/**
 * Each attempt stores its photo under a new name: a photo that comes late must not replace the one of the answer that
 * counts.
 */
async function keepPhoto(call: PageCall, requestId: string, photo: string): Promise<string> {
  const place = `${requestId}/${randomUUID()}.jpg`;
  const bytes = Buffer.from(photo.slice(photo.indexOf(',') + 1), 'base64');
  await askProject(call.backend, 'POST', `${PHOTOS}/${place}`, { body: bytes, type: 'image/jpeg' });
  return place;
}

async function dropPhoto(call: PageCall, place: string): Promise<void> {
  await askProject(call.backend, 'DELETE', PHOTOS, { body: { prefixes: [place] } });
}
