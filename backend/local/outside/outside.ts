import { FunctionFailure, RefusedForGood } from '../../server/functions/call';
import type { Outside } from '../../server/outside/outside';
import type { Backend } from '../backend';
import type { Mailbox } from './mailbox';
import { findPayments, refund } from './payments';
import { findPlaces } from './places';

/** Nothing leaves this machine: mails, texts and calls are kept, no money moves, and addresses come from the demo firm. */
export function imitateOutside(backend: Pick<Backend, 'database' | 'origin'>, mailbox: Mailbox): Outside {
  return {
    async mail(mail) {
      mailbox.keep(mail);
    },
    async text({ to, text, link, pictures }) {
      // Telephone services send nothing to phones that have opted out.
      if (mailbox.optedOut.has(to)) {
        throw new RefusedForGood('This number has opted out of texts. Call them instead.');
      }
      mailbox.keep({ to, subject: text, link, ...(pictures?.length && { text: pictures.join('\n') }) });
      return 'delivered';
    },
    async call({ to }) {
      mailbox.keep({ to, subject: 'The office calls.' });
    },
    async openPayment({ id }) {
      return `${backend.origin}/pay/${id}`;
    },
    findPayments: () => findPayments(backend.database),
    refund: (asked) => refund(backend.database, asked),
    findPlaces: (search) => findPlaces(backend.database, search),
    async transcribe() {
      throw new FunctionFailure(501, 'Dictation isn’t available on this server. Please type the note.');
    },
  };
}
