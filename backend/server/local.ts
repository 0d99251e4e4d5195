import { identify, json, readJson, Refusal, type Service } from './backend';
import type { Fault, Faults } from './faults';

/** What only a local back end has: the mails it would have sent and faults on request. Needs the service key. */
export function localService(faults: Faults): Service {
  return async (request, backend) => {
    if (identify(request, backend.tokens).role !== 'service_role') {
      throw new Refusal(403, { message: 'This needs the service key' });
    }
    const { pathname } = new URL(request.url);
    switch (`${request.method} ${pathname}`) {
      case 'GET /local/mail':
        return json(backend.mailbox.mails);
      case 'POST /local/faults':
        faults.add((await readJson(request)) as Fault);
        return json({});
      case 'DELETE /local/faults':
        faults.clear();
        return json({});
      default:
        throw new Refusal(404, { message: 'Not found' });
    }
  };
}
