import { readdirSync } from 'node:fs';
import path from 'node:path';

import type { Backend } from '../local/backend';
import { audienceOf, type Account } from './accounts';

const FUNCTIONS = path.join(__dirname, '../functions');

/** Who can call each server function. What a caller may do there is checked by the function itself. */
export async function describeFunctions(
  backend: Backend,
  accounts: Account[],
): Promise<[name: string, audience: string][]> {
  const names = readdirSync(FUNCTIONS)
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .map((file) => file.slice(0, -'.ts'.length));
  const described: [string, string][] = [];
  for (const name of names) {
    const audience = await audienceOf(accounts, (account) => letsIn(backend, name, account));
    described.push([name, audience ?? 'nobody']);
  }
  return described;
}

async function letsIn(backend: Backend, name: string, { id }: Account): Promise<boolean> {
  const { publicKey } = backend.tokens;
  const token = id ? backend.tokens.sign({ role: 'authenticated', sub: id }, 60) : publicKey;
  const response = await fetch(`${backend.origin}/functions/v1/${name}`, {
    method: 'POST',
    headers: { apikey: publicKey, authorization: `Bearer ${token}` },
    body: '{}',
  });
  return ![401, 403].includes(response.status);
}
