import { READING_PROCEDURES, type HostedClient } from '@sentrova/api';

import { ONLY_LOOKING_SENTENCE } from '../lib/text/errorText';
import { refusal } from './answeredFetch';
import { makeDataClient } from './dataClient';
import { timeoutFetch } from './timeoutFetch';

interface ViewedPerson {
  token: string;
  /** Reads what this person may read, and changes nothing. */
  client: HostedClient;
}

let viewed: ViewedPerson | null = null;

/**
 * Shows the app to an administrator as somebody else sees it. `token` is that person's, and `renew` gets another when it has
 * expired. With null the administrator is themselves again.
 */
export function viewAs(token: string | null, renew?: () => Promise<string>): void {
  viewed?.client.removeAllChannels().catch(() => {});
  viewed = token === null ? null : lookAs(token, renew);
}

export const viewedPerson = () => viewed;

/** False while an administrator sees the app as somebody else. In a component use `useMayChange`. */
export const mayChange = () => viewed === null;

/** For changes that don't go through the data client, which refuses them by itself. */
export function checkMayChange(): void {
  if (!mayChange()) throw new Error(ONLY_LOOKING_SENTENCE);
}

function lookAs(token: string, renew?: () => Promise<string>): ViewedPerson {
  async function nextToken(refusedToken?: string): Promise<string> {
    if (refusedToken === person.token && renew) person.token = await renew();
    return person.token;
  }
  const client = makeDataClient(nextToken, async (input, init) =>
    onlyReads(String(input), init?.method)
      ? timeoutFetch(input, init)
      : refusal(403, { code: '42501', message: ONLY_LOOKING_SENTENCE }),
  );
  const person = { token, client };
  return person;
}

function onlyReads(address: string, method = 'GET'): boolean {
  const procedure = /\/rpc\/(\w+)/.exec(address)?.[1];
  if (procedure) return READING_PROCEDURES.has(procedure);
  return ['GET', 'HEAD'].includes(method) || address.includes('/object/sign/');
}
