import { once } from 'node:events';
import { createServer, type AddressInfo } from 'node:net';
import { createInterface } from 'node:readline';

export interface MailServer {
  /** What MAIL_URL is set to. */
  url: string;
  /** The mails that were taken, each with its head. */
  mails: string[];
  /** How many mails were refused. */
  refused(): number;
  close(): void;
}

/**
 * Starts a small mail server. It has no time for the first mails, and takes all that come later, but none to an address that
 * begins with "gone".
 */
export async function startMailServer(refusals: number): Promise<MailServer> {
  const mails: string[] = [];
  let refused = 0;
  const server = createServer(async (socket) => {
    socket.on('error', () => {});
    const say = (line: string) => socket.write(`${line}\r\n`);
    say('220 ready');
    let mail: string[] | null = null;
    for await (const line of createInterface(socket)) {
      if (mail && line !== '.') mail.push(line);
      else if (mail) {
        mails.push(mail.join('\n'));
        mail = null;
        say('250 taken');
      } else if (/^RCPT.*gone@/i.test(line)) say('550 nobody has this address');
      else if (/^RCPT/i.test(line) && refused < refusals) {
        refused++;
        say('450 too busy');
      } else if (/^DATA/i.test(line)) {
        mail = [];
        say('354 go on');
      } else if (/^QUIT/i.test(line)) socket.end('221 bye\r\n');
      else say('250 good');
    }
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  return { url: `smtp://127.0.0.1:${port}`, mails, refused: () => refused, close: () => server.close() };
}
