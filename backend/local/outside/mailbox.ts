import type { Mail } from '../../server/outside/outside';

/** A mail or a text that would have left this machine. A text has its words as `subject`. */
export interface KeptMail extends Mail {
  sentAt: string;
}

/** Prints the mails and texts that would have been sent, and keeps them for /local/mail. Nothing leaves this machine. */
export class Mailbox {
  readonly mails: KeptMail[] = [];
  /** Phones that have asked for no more texts. */
  readonly optedOut = new Set<string>();

  keep(mail: Mail): void {
    this.mails.push({ ...mail, sentAt: new Date().toISOString() });
    console.log([`Mail to ${mail.to}: ${mail.subject}`, mail.text, mail.link].filter(Boolean).join('\n'));
  }
}
