/** @jest-environment ./src/testing/withBackend.ts */
import { endSession } from '@/services/signIn/ownSession';
import { backend, signIn } from '@/testing/backend';

import { endGoogleLink, googleLinkAddress } from './googleAccount';
import { fetchUserProfileByAuthId } from './userProfile';

const visit = async (address: string, answer?: string) => {
  const page = await fetch(answer ? `${address}&answer=${answer}` : address);
  return page.text();
};

test('a link is made by whoever holds the ticket, once, and not by who refuses', async () => {
  const maya = await signIn('maya@sentrova.test');
  const linked = async () => (await fetchUserProfileByAuthId(maya)).googleEmail;

  const address = await googleLinkAddress('maya');
  expect(await visit(address)).toContain('Continue as maya.torres@mail.test');
  await visit(address, 'refuse');
  expect(await linked()).toBeUndefined();
  await visit(address, 'allow');
  expect(await linked()).toBeUndefined();

  await visit(address.replace(/ticket=.*/, 'ticket=guessed'), 'allow');
  await visit(await googleLinkAddress('maya'), 'allow');
  expect(await linked()).toBe('maya.torres@mail.test');
  await endGoogleLink();
  expect(await fetchUserProfileByAuthId(maya)).toMatchObject({ googleLinked: false, googleEmail: undefined });

  const people = backend.serviceClient().from('users');
  const theirs = { google_linked: true, google_email: 'maya.torres@mail.test' };
  await people.update(theirs).eq('email', 'owen@sentrova.test').throwOnError();
  expect(await visit(await googleLinkAddress('maya'), 'allow')).toContain('somebody else’s profile');
  expect(await linked()).toBeUndefined();

  const leftOpen = await googleLinkAddress('maya');
  await endSession();
  expect(await visit(leftOpen)).toContain('no longer works');
});
