import { FunctionFailure } from '../server/functions/call';
import type { Outside } from '../server/outside/outside';
import { transcriber } from './dictation';
import { mailService } from './mails';
import { connectPayments } from './payments';
import { placeSearch } from './places';
import type { Settings } from './settings';
import type { Telephone } from './telephone';

/** Connects the firm's services. What it has none for is refused, with a sentence for whoever asks. */
export function connectOutside(settings: Settings, telephone: Telephone | null): Outside {
  const { mail, payments, places, dictation } = settings;
  return {
    mail: mail ? mailService(mail) : refuse('Mails can’t be sent from this server.'),
    text: telephone?.text ?? refuse('Texts can’t be sent from this server.'),
    call: telephone?.call ?? refuse('Phones can’t be called from this server.'),
    ...(payments
      ? connectPayments(payments, settings.origin)
      : {
          openPayment: refuse('Uniforms can’t be paid for on this server.'),
          findPayments: async () => [],
          refund: refuse('Refunds can’t be made from this server.'),
        }),
    findPlaces: places ? placeSearch(places) : refuse('Addresses can’t be looked up on this server.'),
    transcribe: dictation
      ? transcriber(dictation)
      : refuse('Dictation isn’t available on this server. Please type the note.'),
  };
}

function refuse(sentence: string) {
  return async (): Promise<never> => {
    throw new FunctionFailure(501, sentence);
  };
}
