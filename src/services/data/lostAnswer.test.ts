import { sendAgainIfLost } from './lostAnswer';

test('what got no answer is sent twice, also where one asks around another', async () => {
  const send = jest.fn(() => Promise.reject(new TypeError('Network request failed')));
  await expect(sendAgainIfLost(() => sendAgainIfLost(send))).rejects.toThrow('Network request failed');
  expect(send).toHaveBeenCalledTimes(2);
});
