import { FunctionFailure } from '../server/functions/call';
import type { Outside } from '../server/outside/outside';
import { mailService } from './mails';
import type { Settings } from './settings';

/** Connects the firm's services. What it has none for is refused, with a sentence for whoever asks. */
export function connectOutside({ mail }: Settings): Outside {
  return {
    mail: mail ? mailService(mail) : refuse('Mails can’t be sent from this server.'),
    text: refuse('Texts can’t be sent from this server.'),
    call: refuse('Phones can’t be called from this server.'),
    openPayment: refuse('Uniforms can’t be paid for on this server.'),
    findPayments: async () => [],
    refund: refuse('Refunds can’t be made from this server.'),
    findPlaces: refuse('Addresses can’t be looked up on this server.'),
    transcribe: refuse('Dictation isn’t available on this server. Please type the note.'),
  };
}

function refuse(sentence: string) {
  return async (): Promise<never> => {
    throw new FunctionFailure(501, sentence);
  };
}
