export interface Mail {
  to: string;
  subject: string;
  /** The link that the mail asks its reader to open. */
  link: string;
  sentAt: string;
}

/** Shows what would have been mailed, here and at /local/mail; nothing leaves this machine. */
export class Mailbox {
  readonly mails: Mail[] = [];

  send(mail: Omit<Mail, 'sentAt'>): void {
    this.mails.push({ ...mail, sentAt: new Date().toISOString() });
    console.log(`Mail to ${mail.to}: ${mail.subject}\n${mail.link}`);
  }
}
