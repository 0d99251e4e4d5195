/**
 * What leaves the building, one function for each kind of thing. Each is done now, and fails with a `FunctionFailure` whose
 * sentence is written for people: 409 when the other side refuses it, 503 when it doesn't answer, 501 when this server can't
 * do it, and 500 when something is wrong with the firm's account. Mails are the exception: functions write them with
 * `writeLetter`, and the server sends them.
 */
export interface Outside {
  /** Throws `RefusedForGood` if the address will never take it. */
  mail(mail: Mail): Promise<void>;
  text(text: Text): Promise<TextState>;
  call(call: PhoneCall): Promise<void>;
  /** Returns the address of the page on which somebody pays for this checkout, and always the same one. */
  openPayment(checkout: OpenCheckout): Promise<string>;
  /** The checkouts that were paid within the last week. */
  findPayments(): Promise<PaidCheckout[]>;
  /** Gives money back. Returns the payment service's id for the refund. Throws `RefusedForGood` if it refuses. */
  refund(refund: Refund): Promise<string>;
  /** Answers with places in the form that the app reads. */
  findPlaces(search: PlaceSearch): Promise<unknown[]>;
  /** What was said in a recording. */
  transcribe(recording: Recording): Promise<string>;
}

export interface Mail {
  to: string;
  subject: string;
  text?: string;
  /** The link that the mail asks its reader to open. */
  link?: string;
  files?: MailedFile[];
}

export interface MailedFile {
  name: string;
  type: string;
  /** In base64. */
  content: string;
}

export interface Text {
  /** The phone's number, such as +12125550101. */
  to: string;
  text: string;
  /** Stands after the text. */
  link?: string;
  /** Addresses of pictures. */
  pictures?: string[];
  /**
   * The record of this text, by which a later report of its delivery finds it: a line of `communication_logs`, a message to a
   * guardian, or a request for their consent. Answers that nobody waits for have none.
   */
  id?: string;
}

/** "queued" while the telephone service will still report what became of the text. */
export type TextState = 'queued' | 'delivered';

export interface PhoneCall {
  /** The call's line in `communication_logs`. */
  id: string;
  to: string;
  /** The phone of the colleague who calls, which rings first. Null if they have entered none. */
  from: string | null;
}

export interface OpenCheckout {
  id: string;
  lines: CheckoutLine[];
  /** In cents. */
  shipping: number;
}

export interface CheckoutLine {
  name: string;
  size: string | null;
  color: string | null;
  qty: number;
  /** In cents, for all pieces. */
  total: number;
}

/** A paid checkout, with the two ids by which the payment service knows the payment. */
export interface PaidCheckout {
  id: string;
  intent: string;
  charge: string;
  /** In cents. */
  shipping: number;
  address: string;
}

export interface Refund {
  /** A refund that is asked for again under the same id is made only once. */
  id: string;
  /** The payment's intent, or else its charge. */
  payment: string;
  cents: number;
}

export interface PlaceSearch {
  text: string;
  kinds?: string[];
  /** Codes of countries, such as "us". */
  countries?: string[];
  most: number;
}

export interface Recording {
  content: Buffer;
  /** Its media type, such as audio/mp4. */
  type: string;
}
