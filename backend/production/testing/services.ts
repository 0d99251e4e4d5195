import { once } from 'node:events';
import type { AddressInfo } from 'node:net';

import { createWebServer } from '../../server/http';
import { json } from '../../server/requests';

/** Texts to this phone are refused. */
export const OPTED_OUT = '+12125550190';
const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

type Form = Record<string, string>;

export interface Services {
  /** What TWILIO_URL and STRIPE_URL are set to, and AI_URL without its end. */
  url: string;
  /** The texts that were sent. */
  texts: Form[];
  /** What happens before Twilio answers to a text. */
  beforeText(): Promise<void>;
  /** The texts that Twilio lists. */
  listed: { sid: string; from: string; body: string; num_media: string; date_sent: string }[];
  /** The statuses that Twilio answers with before it hands out a picture. */
  pictureRefusals: number[];
  /** The payment pages that were opened. Set `isPaid` to pay. */
  pages: (Form & { isPaid?: unknown })[];
  /** The refunds that were made. */
  refunds: Form[];
  refuseNextRefund(): void;
  close(): void;
}

/** Starts a small web server that answers as Twilio, Stripe and a service for dictation do. */
export async function startServices(): Promise<Services> {
  const texts: Services['texts'] = [];
  const listed: Services['listed'] = [];
  const pages: Services['pages'] = [];
  const refunds: Form[] = [];
  let arePicturesListed = false;
  let isRefusing = false;
  /** Stripe repeats its first answer to a request with the same key. */
  const answers = new Map<string, () => Response>();

  function answerOnce(key: string, answer: () => { body: object; status?: number }): Response {
    if (!answers.has(key)) {
      const { body, status } = answer();
      answers.set(key, () => json(body, status));
    }
    return answers.get(key)!();
  }

  const services: Services = {
    url: '',
    texts,
    beforeText: async () => {},
    listed,
    pictureRefusals: [404],
    pages,
    refunds,
    refuseNextRefund: () => (isRefusing = true),
    close: () => server.close(),
  };
  const server = createWebServer(async (request) => {
    const { pathname } = new URL(request.url);
    const body = await request.text();
    const form = Object.fromEntries(new URLSearchParams(body));
    const key = request.headers.get('idempotency-key') ?? '';
    switch (`${request.method} ${pathname.replace(/^.*\/Accounts\/AC1/, '').replace(/MM\d/, 'MM')}`) {
      case 'POST /Messages.json':
        await services.beforeText();
        if (form.To === OPTED_OUT) return json({ code: 21610, message: 'Unsubscribed', more_info: '' }, 400);
        texts.push(form);
        return json({ sid: 'SM1' }, 201);
      case 'GET /Messages.json':
        return json({ messages: listed, next_page_uri: null });
      case 'GET /Messages/MM/Media.json':
        if (!arePicturesListed) {
          arePicturesListed = true;
          return json({ media_list: [] });
        }
        return json({
          media_list: ['image/png', 'text/x-vcard', 'image/gone'].map((content_type) => ({
            uri: `${pathname.slice(0, -5)}/${content_type}.json`,
            content_type,
          })),
        });
      case 'GET /Messages/MM/Media/image/png': {
        const status = services.pictureRefusals.shift();
        return status ? json({}, status) : new Response(Buffer.from(PIXEL, 'base64'));
      }
      case 'GET /Messages/MM/Media/text/x-vcard':
        return new Response('BEGIN:VCARD');
      case 'POST /v1/checkout/sessions':
        return answerOnce(key, () => {
          pages.push(form);
          return { body: { url: `https://pay.test/${pages.length}` } };
        });
      case 'GET /v1/checkout/sessions':
        return json({ data: pages.filter(({ isPaid }) => isPaid).map(paidPage), has_more: false });
      case 'GET /v1/refunds':
        return json({ data: refunds.map(madeRefund), has_more: false });
      case 'POST /v1/refunds':
        return answerOnce(key, () => {
          if (isRefusing) {
            isRefusing = false;
            return { status: 400, body: { error: { type: 'invalid_request_error', message: 'Refused.' } } };
          }
          refunds.push(form);
          return { body: madeRefund(form) };
        });
      case 'POST /v1/audio/transcriptions':
        // What it has heard is the name of the file.
        return json({ text: /filename="(.*?)"/.exec(body)![1] });
      default:
        return json({}, 404);
    }
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  services.url = `http://127.0.0.1:${port}`;
  return services;
}

const paidPage = ({ 'metadata[checkout]': checkout, client_reference_id }: Form) => ({
  client_reference_id,
  metadata: { checkout },
  payment_status: 'paid',
  payment_intent: { id: `pi_${checkout}`, latest_charge: 'ch_1' },
  shipping_cost: { amount_total: 795 },
  collected_information: {
    shipping_details: {
      name: 'Maya Torres',
      address: { line1: '1 Main Street', line2: null, city: 'Newark', state: 'NJ', postal_code: '07102' },
    },
  },
});

const madeRefund = (form: Form) => ({
  id: `re_${form['metadata[refund]']}`,
  metadata: { refund: form['metadata[refund]'] },
});
