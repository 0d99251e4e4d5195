/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { loseSignalAfter } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

test('a price that is set right again after a lost answer is stored, and nobody is asked about their own', async () => {
  const products = () =>
    backend.serviceClient().from('products').select().gt('price', 0).eq('is_purchasable', true);
  const { data } = await products().limit(1).single().throwOnError();
  const inDollars = (data.price! / 100).toFixed(2);
  await openScreen('marcus@sentrova.test', 'ProductEdit', { productId: data.id! });
  fireEvent.changeText(await screen.findByDisplayValue(inDollars), '3.2');
  const comeBack = loseSignalAfter('products');
  press('Save');
  await screen.findByText(/Can.t reach the server/, {}, { timeout: 5_000 });
  press('OK');
  fireEvent.changeText(screen.getByDisplayValue('3.2'), inDollars);
  comeBack();
  press('Save');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('Blank'));
  const { data: now } = await products().eq('id', data.id!).single().throwOnError();
  expect(now.price).toBe(data.price);
});
