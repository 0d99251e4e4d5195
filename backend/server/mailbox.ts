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

/** Prints the mails and texts that would have been sent, and keeps them for /local/mail. Nothing leaves this machine. */
export class Mailbox {
  readonly mails: Mail[] = [];
  /** Phones that have asked for no more texts. */
  readonly optedOut = new Set<string>();

  send(mail: Omit<Mail, 'sentAt'>): void {
    this.mails.push({ ...mail, sentAt: new Date().toISOString() });
    console.log([`Mail to ${mail.to}: ${mail.subject}`, mail.text, mail.link].filter(Boolean).join('\n'));
  }

  /**
   * Texts a phone, and returns whether that was possible. Like a telephone service, this refuses texts to phones that have
   * opted out.
   */
  text(text: Omit<Mail, 'sentAt'>): boolean {
    if (this.optedOut.has(text.to)) return false;
    this.send(text);
    return true;
  }
}
