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
  if (!(await markAsSent(call, id))) return { ok: true };
  try {
    // While the telephone service is asked, no transaction is open: it would keep the crew from writing in the chart.
    await call.backend.outside.text({
      id,
      to: phone,
      text:
        'Halvoric Event Medical: a minor in your care needs medical treatment, and we need your permission. ' +
        'Please answer here:',
      link: link.href,
    });
  } catch (error) {
    await markAsFailed(call, id);
    throw error;
  }
  await call.asService((sql) => sql.query('select texting.introduce_guardian($1)', [id]));
  return { ok: true };
}

/**
 * Marks the request as sent. False if the guardian has answered, or if it was sent within the last minute: a phone that got no
 * answer asks again.
 */
async function markAsSent({ asService }: FunctionCall, id: string): Promise<boolean> {
  const { rows } = await asService((sql) =>
    sql.query(
      `update guardian_authorizations set sms_sent_at = now(), status = 'pending'
       where id = $1 and status in ('pending', 'sms_failed')
         and (sms_sent_at is null or sms_sent_at < now() - interval '1 minute')
       returning id`,
      [id],
    ),
  );
  return rows.length > 0;
}

/** The text can then be sent again at once. An answer or a withdrawal that came meanwhile stays. */
async function markAsFailed({ asService }: FunctionCall, id: string): Promise<void> {
  await asService((sql) =>
    sql.query(
      `update guardian_authorizations set sms_sent_at = null, status = 'sms_failed'
       where id = $1 and status in ('pending', 'sms_failed')`,
      [id],
    ),
  );
}
