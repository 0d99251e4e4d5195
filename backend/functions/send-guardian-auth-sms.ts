import { FunctionFailure, textIn, type FunctionCall } from '../server/functions/call';
import { activeColleague } from './people/caller';

interface Request {
  phone: string | null;
  token: string;
}

const PHONE = /^\+\d{8,15}$/;

/** Texts a minor's guardian the link to the page where they consent. */
export default async function sendGuardianText(call: FunctionCall) {
  await activeColleague(call);
  const id = textIn(call.body, 'authId');
  const { rows } = await call.asCaller((sql) =>
    sql.query<Request>(
      `select texting.with_country(guardian_phone) as phone, guardian_link_token(id) as token
       from guardian_authorizations
       where id = $1 and status in ('pending', 'sms_failed') and token_expires_at > now() and caller.treats_chart(chart_id)`,
      [id],
    ),
  );
  const request = rows[0];
  if (!request) throw new FunctionFailure(404, 'There is no open request with this id');
  const { phone, token } = request;
  if (!phone || !PHONE.test(phone)) throw new FunctionFailure(400, 'Invalid phone number.');

  const link = new URL('/guardian-auth', call.backend.origin);
  link.searchParams.set('token', token);
  await call.asService(async (sql) => {
    // No text is sent once the guardian has answered, nor twice within a minute: a phone that got no answer asks again.
    const { rows: sending } = await sql.query(
      `update guardian_authorizations set sms_sent_at = now(), status = 'pending'
       where id = $1 and status in ('pending', 'sms_failed')
         and (sms_sent_at is null or sms_sent_at < now() - interval '1 minute')
       returning id`,
      [id],
    );
    if (sending.length === 0) return;
    await sql.query('select texting.introduce_guardian($1)', [id]);
    // The text is sent within the transaction, so that a refused text isn't recorded as sent.
    await call.backend.outside.text({
      id,
      to: phone,
      text:
        'Halvoric Event Medical: a minor in your care needs medical treatment, and we need your permission. ' +
        'Please answer here:',
      link: link.href,
    });
  });
  return { ok: true };
}
