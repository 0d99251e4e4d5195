import { createTransport } from 'nodemailer';

import { RefusedForGood } from '../server/functions/call';
import type { Mail, Outside } from '../server/outside/outside';
import type { Settings } from './settings';

const LONGEST_MS = 10_000;
/** SMTP's answers from 500 on are final. */
const FINAL = 500;

/** Sends mails by the firm's mail service. */
export function mailService({ url, from }: NonNullable<Settings['mail']>): Outside['mail'] {
  const service = createTransport({
    url,
    connectionTimeout: LONGEST_MS,
    greetingTimeout: LONGEST_MS,
    socketTimeout: LONGEST_MS,
  });
  return async ({ to, subject, text, link, files = [] }: Mail) => {
    try {
      await service.sendMail({
        from,
        to,
        subject,
        text: [text, link].filter(Boolean).join('\n\n'),
        attachments: files.map(({ name, type, content }) => ({
          filename: name,
          contentType: type,
          content,
          encoding: 'base64',
        })),
      });
    } catch (error) {
      const { command, responseCode = 0 } = error as { command?: string; responseCode?: number };
      // Other refusals are about this server or its account, and end once somebody has seen to them.
      if (command === 'RCPT TO' && responseCode >= FINAL) {
        throw new RefusedForGood(`${to} is refused: ${(error as Error).message}`);
      }
      throw error;
    }
  };
}
