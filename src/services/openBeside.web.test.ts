import { waitingAlerts } from './alertQueue';
import { openBeside } from './openBeside.web';

const open = jest.fn();
const openTab = () => ({ opener: 'the app', location: { href: '' }, closed: false, close: jest.fn() });

beforeEach(() => {
  Object.assign(globalThis, { navigator: { vendor: 'Apple Computer, Inc.' } });
  Object.assign(window, { open: open.mockReset().mockImplementation(openTab) });
});

test('in Safari a tab opens during the tap, and waits for its address', async () => {
  let answer = (_address: string) => {};
  const address = new Promise<string>((resolve) => (answer = resolve));
  const taps = [openBeside(address), openBeside(address)];
  expect(open).toHaveBeenCalledTimes(1);
  answer('https://files.test/license.pdf');
  await Promise.all(taps);
  expect(open).toHaveBeenCalledTimes(1);
  expect(open.mock.results[0]!.value).toMatchObject({
    opener: null,
    location: { href: 'https://files.test/license.pdf' },
  });
});

test('a tab that gets no address closes, and the caller hears why', async () => {
  await expect(openBeside(Promise.reject(new Error('Not found')))).rejects.toThrow('Not found');
  expect(open.mock.results[0]!.value.close).toHaveBeenCalled();
  await openBeside(Promise.resolve('https://files.test/next.pdf'));
  expect(open).toHaveBeenCalledTimes(2);
});

test('Chrome blocks a tab long after the tap, so the user is asked for another one', async () => {
  Object.assign(globalThis, { navigator: { vendor: 'Google Inc.', userActivation: { isActive: false } } });
  await openBeside(Promise.resolve('https://files.test/late'));
  expect(open).not.toHaveBeenCalled();
  const [question] = waitingAlerts();
  question!.buttons.find(({ text }) => text === 'Open')!.onPress!();
  expect(open.mock.calls).toEqual([['https://files.test/late', '_blank', 'noopener']]);
});
