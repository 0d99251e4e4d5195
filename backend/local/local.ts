import { isRecord } from '../server/json';
import { sendLetters } from '../server/outside/letters';
import { identify, json, readJson, Refusal, type Service } from '../server/requests';
import type { Backend } from './backend';
import type { Fault, Faults } from './faults';
import { phoneService } from './phone/service';

export const DEMO_PASSWORD = 'night-shift';

/**
 * What no real service has: the mails that would have been sent, a phone outside, the demo firm's people and faults on
 * request. Needs the service key.
 */
export function localService(faults: Faults): Service<Backend> {
  return async (request, backend) => {
    if ((await identify(request, backend.tokens)).role !== 'service_role') {
      throw new Refusal(403, { message: 'This needs the service key' });
    }
    const { pathname } = new URL(request.url);
    switch (`${request.method} ${pathname}`) {
      case 'GET /local/mail':
        await sendLetters(backend);
        return json(backend.mailbox.mails);
      case 'GET /local/phone':
      case 'POST /local/phone':
        return phoneService(request, backend);
      case 'GET /local/people': {
        const people = await backend.database.asOwner((sql) =>
          sql.query('select name, email, work from platform.demo_people order by number'),
        );
        return json({ password: DEMO_PASSWORD, people: people.rows });
      }
      case 'POST /local/faults': {
        const fault = await readJson(request).catch(() => null);
        if (!isRecord(fault)) throw new Refusal(400, { message: 'A fault is a JSON record' });
        faults.add(fault as unknown as Fault);
        return json({});
      }
      case 'DELETE /local/faults':
        faults.clear();
        return json({});
      default:
        throw new Refusal(404, { message: 'Not found' });
    }
  };
}
