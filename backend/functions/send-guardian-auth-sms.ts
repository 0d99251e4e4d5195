import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { activeColleague } from './people/caller';

interface Request {
  guardian_phone: string | null;
  token: string;
}

const PHONE = /^\d{10,15}$/;

/** Texts a minor's guardian the link to the page where they consent. */
export default async function sendGuardianText(call: FunctionCall) {
  await activeColleague(call);
  const id = textIn(call.body, 'authId');
  const { rows } = await call.asCaller((sql) =>
    sql.query<Request>(
      `select guardian_phone, guardian_link_token(id) as token from guardian_authorizations
       where id = $1 and status in ('pending', 'sms_failed') and token_expires_at > now() and caller.treats_chart(chart_id)`,
      [id],
    ),
  );
  const request = rows[0];
  if (!request) throw new FunctionFailure(404, 'There is no open request with this id');
  if (!PHONE.test(request.guardian_phone ?? '')) throw new FunctionFailure(400, 'Invalid phone number.');

  // The guardian may answer before the text's receipt comes, and a phone asks again when it got no answer.
  const { rows: sending } = await call.asService((sql) =>
    sql.query(
      `update guardian_authorizations set sms_sent_at = now(), status = 'pending'
       where id = $1 and status in ('pending', 'sms_failed')
         and (sms_sent_at is null or sms_sent_at < now() - interval '1 minute')
       returning id`,
      [id],
    ),
  );
  if (sending.length === 0) return { ok: true };

  const link = new URL('/guardian-auth', call.backend.origin);
  link.searchParams.set('token', request.token);
  call.backend.mailbox.send({
    to: request.guardian_phone!,
    subject:
      'Halvoric Event Medical: a minor in your care needs medical treatment, and we need your permission. ' +
      'Please answer here:',
    link: link.href,
  });
  return { ok: true };
}
