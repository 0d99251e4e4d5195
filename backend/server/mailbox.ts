export interface Mail {
  /** A mail address, or the number of a phone that gets a text. */
  to: string;
  subject: string;
  text?: string;
  /** The link that the mail asks its reader to open. */
  link?: string;
  files?: MailedFile[];
  sentAt: string;
}

export interface MailedFile {
  name: string;
  type: string;
  /** In base64. */
  content: string;
}

/** Shows what would have been mailed, here and at /local/mail; nothing leaves this machine. */
export class Mailbox {
  readonly mails: Mail[] = [];

  send(mail: Omit<Mail, 'sentAt'>): void {
    this.mails.push({ ...mail, sentAt: new Date().toISOString() });
    console.log([`Mail to ${mail.to}: ${mail.subject}`, mail.text, mail.link].filter(Boolean).join('\n'));
  }
}
