import jwt from 'jsonwebtoken';

import type { Settings } from './settings';
import { newViewingKey } from './testing/trustingTokens';
import { HostedTokens } from './tokens';

const tokens = new HostedTokens({
  // Nobody answers there.
  project: 'http://127.0.0.1:9',
  publicKey: 'sb_publishable_a',
  secretKey: 'sb_secret_a',
  viewingKey: newViewingKey(),
} as Settings);
const signed = (claims: object) => jwt.sign(claims, 'a secret of the project', { expiresIn: 60 });

test.each([
  ['the public key', 'sb_publishable_a', 'anon'],
  ['an older public key', signed({ role: 'anon' }), 'anon'],
  ['the secret key', 'sb_secret_a', 'service_role'],
  ['a token for viewing', tokens.sign({ role: 'authenticated', sub: 'maya' }, 60), 'authenticated'],
])('%s is known without a question to the project', async (_, token, role) => {
  expect(await tokens.read(token)).toMatchObject({ role });
});

test('nobody is signed out because the sign-in service is away', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation();
  const read = tokens.read(signed({ role: 'authenticated', sub: 'maya' }));
  await expect(read).rejects.toMatchObject({ response: { status: 503 } });
  log.mockRestore();
  expect(await tokens.read('sb_secret_b')).toBe('invalid');
});
