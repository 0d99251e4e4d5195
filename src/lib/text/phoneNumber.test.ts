import { formatPhoneNumber, normalizePhoneE164 } from './phoneNumber';

test('a number that was copied on an iPhone, with invisible marks around it, keeps its country', () => {
  const copied = '\u202a+47 922 34 567\u202c';
  expect(normalizePhoneE164(copied)).toBe('+4792234567');
  expect(formatPhoneNumber(copied)).toBe(copied);
  expect(normalizePhoneE164('\u2068+49 1512 3456789\u2069')).toBe('+4915123456789');
});
