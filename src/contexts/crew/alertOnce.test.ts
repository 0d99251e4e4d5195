/*
 * Checks that createAlertOnce tells an alert covered early from one that was read, and keeps what
 * it has stored apart for each user.
 */
import { writeAs } from '@/services/unsent/drafts';

import { createAlertOnce } from './alertOnce';

test('what the lock covers as soon as it shows is shown again behind it, but nothing that was read', async () => {
  const alert = createAlertOnce<string>({ idOf: (id) => id, storageKey: 'alerted', ring: () => {} });
  const seen: string[] = [];
  const show = (id: string) => void seen.push(id);
  alert.setShow(show);
  await alert.raise('call 1');
  alert.setShow(null);
  alert.setShow(show);
  expect(seen).toEqual(['call 1', 'call 1']);

  // Two seconds exceed READ_AFTER_MS, so covering the alert now puts nothing back to wait, and
  // raise finds the id in lastShown.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 2_000);
  alert.setShow(null);
  alert.setShow(show);
  await alert.raise('call 1');
  expect(seen).toHaveLength(2);
});

test('the next person on the same device is told, too, and once', async () => {
  const seen: string[] = [];
  const start = () => {
    const alert = createAlertOnce<string>({ idOf: (id) => id, storageKey: 'told', ring: () => {} });
    alert.setShow((id) => void seen.push(id));
    return alert;
  };
  const alert = start();
  writeAs('maya' as never);
  await alert.raise('call 1');
  writeAs('hana' as never);
  await alert.raise('call 1');
  // A new instance has shown nothing itself, so it must go by the stored id.
  await start().raise('call 1');
  expect(seen).toEqual(['call 1', 'call 1']);
});
