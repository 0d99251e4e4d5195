/*
 * Checks how server logs and unsent texts become the list a conversation shows. Each case writes
 * its logs from oldest to newest; `seen` reverses them, as `textMessages` takes the newest first,
 * and reduces the result to bodies, with folded messages nested under their trigger.
 */
import type { CommunicationLog } from '@/api/texting/logs';
import type { UnsentText } from '@/contexts/texting/unsentTexts';

import { textMessages } from './textMessages';

/**
 * The logs carry no routing metadata by default, so these two bodies must match the patterns in
 * the routing code.
 */
const MENU = 'Which department would you like to reach?';
const SENT = 'Thank you. Your message has been sent to Operations.';

/**
 * Shared by the whole module, so each new log is one minute later than the one created before it.
 */
let minute = 0;
/**
 * The body doubles as the id. Bodies within one case must differ, since exchanges are looked up by
 * id.
 */
function log(
  who: 'phone' | 'router' | 'dario' | 'system',
  body: string,
  more: Partial<CommunicationLog> = {},
) {
  return {
    id: body,
    body,
    direction: { phone: 'inbound', router: 'outbound', dario: 'outbound', system: 'system' }[who],
    senderType: who === 'router' ? 'agent' : 'user',
    metadata: null,
    createdAt: new Date(minute++ * 60_000).toISOString(),
    ...more,
  } as CommunicationLog;
}

/** The texts that show, each with the automatic messages that are folded under it. */
const seen = (logs: CommunicationLog[], unsent: UnsentText[] = []) =>
  textMessages(logs.toReversed(), unsent).map(({ text, exchange }) =>
    exchange ? [text, ...exchange.map(({ body }) => body)] : text,
  );

// In the first case the confirmation closes the exchange, so the later '2' shows by itself
// although it is a digit.
test.each([
  [
    'an exchange with the router lies under what began it',
    [log('phone', 'Hi'), log('router', MENU), log('phone', ' 1 '), log('router', SENT), log('phone', '2')],
    [['Hi', MENU, ' 1 ', SENT], '2'],
  ],
  [
    'a wrong digit keeps it open, words end it',
    [
      log('phone', 'Hi'),
      log('router', MENU),
      log('phone', '7'),
      log('router', "Sorry, we didn't recognize that."),
      log('phone', 'A person, please'),
      log('phone', '1'),
    ],
    [['Hi', MENU, '7', "Sorry, we didn't recognize that."], 'A person, please', '1'],
  ],
  [
    'the rules about calling out are for everybody to see',
    [log('phone', 'I am ill'), log('router', 'Call, too', { metadata: { agentType: 'callout_policy' } })],
    ['I am ill', 'Call, too'],
  ],
  [
    'what the router says first stands for itself',
    [log('router', 'Your badge is here')],
    ['Your badge is here'],
  ],
])('%s', (_, logs, shown) => {
  expect(seen(logs)).toEqual(shown);
});

test('a text that has arrived no longer waits, and others wait at the end', () => {
  // Its id equals the `idempotencyKey` of the arrived log, which is what removes it from the
  // waiting texts.
  const unsent = (id: string) => ({ id, body: id, createdAt: 0, pictures: [] }) as unknown as UnsentText;
  const arrived = log('dario', 'Coming', { idempotencyKey: 'Coming' });
  expect(seen([arrived], [unsent('Coming'), unsent('Later')])).toEqual(['Coming', 'Later']);
});
