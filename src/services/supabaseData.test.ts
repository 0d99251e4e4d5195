/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '../testing/backend';

import { getDataClient, hasDataToken } from './supabaseData';
test('x', async () => {
  console.log(
    backend.url,
    process.env.EXPO_PUBLIC_SUPABASE_URL,
    String(fetch).slice(0, 80),
    await signIn('maya@sentrova.test'),
  );
  console.log(hasDataToken(), await getDataClient().auth.getSession());
});
