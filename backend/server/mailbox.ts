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
  /** Phones that have asked for no more texts. */
  readonly optedOut = new Set<string>();

  send(mail: Omit<Mail, 'sentAt'>): void {
    this.mails.push({ ...mail, sentAt: new Date().toISOString() });
    console.log([`Mail to ${mail.to}: ${mail.subject}`, mail.text, mail.link].filter(Boolean).join('\n'));
  }

  /** Whether the text was taken. A telephone service also blocks what people write to whoever has opted out. */
  text(text: Omit<Mail, 'sentAt'>): boolean {
    if (this.optedOut.has(text.to)) return false;
    this.send(text);
    return true;
  }
}
