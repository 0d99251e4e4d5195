import { once } from 'node:events';
import { request, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';

import { createWebServer } from './http';

test('a body in tiny pieces, each of which fills the memory, is refused like one that is too large', async () => {
  const server = createWebServer(async (asked) => new Response(await asked.text()), 10_000);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  const send = async (...pieces: string[]) => {
    const sent = request({ port, method: 'POST' });
    for (const piece of pieces) {
      sent.write(piece);
      // Pieces that come together can count as one.
      await wait(1);
    }
    const [answer] = (await once(sent.end(), 'response')) as [IncomingMessage];
    return { status: answer.statusCode, body: await text(answer) };
  };
  expect(await send('a'.repeat(9_000), 'b')).toEqual({ status: 200, body: `${'a'.repeat(9_000)}b` });
  expect(await send(...'a'.repeat(100))).toMatchObject({ status: 413 });
  server.close();
});
