import { isRecord } from '../../server/json';

/** What goes over a socket in either direction. */
export interface Message {
  joinRef: string | null;
  ref: string | null;
  topic: string;
  event: string;
  payload: Record<string, unknown>;
}

/** Older clients send each message as a record, newer ones as a list and broadcasts in a binary form. */
export type Version = '1.0.0' | '2.0.0';

const BROADCAST_SENT = 3;
const BROADCAST_RECEIVED = 4;
const JSON_PAYLOAD = 1;

/** The message in a frame, or null when it holds none. */
export function decode(frame: Buffer, isBinary: boolean, version: Version): Message | null {
  try {
    if (isBinary) return decodeBroadcast(frame);
    const sent: unknown = JSON.parse(frame.toString());
    if (version === '2.0.0') return Array.isArray(sent) ? checked(sent) : null;
    return isRecord(sent) ? checked([sent.join_ref, sent.ref, sent.topic, sent.event, sent.payload]) : null;
  } catch {
    return null;
  }
}

/** The frame for a message, or null when this version cannot carry it. */
export function encode(
  { joinRef, ref, topic, event, payload }: Message,
  version: Version,
): string | Buffer | null {
  if (payload.payload instanceof Buffer) {
    return version === '2.0.0' ? encodeBroadcast(topic, String(payload.event), payload.payload) : null;
  }
  if (version === '2.0.0') return JSON.stringify([joinRef, ref, topic, event, payload]);
  return JSON.stringify({ join_ref: joinRef, ref, topic, event, payload });
}

function checked([joinRef, ref, topic, event, payload]: unknown[]): Message | null {
  if (typeof topic !== 'string' || typeof event !== 'string') return null;
  return {
    joinRef: typeof joinRef === 'string' ? joinRef : null,
    ref: typeof ref === 'string' ? ref : null,
    topic,
    event,
    payload: isRecord(payload) ? payload : {},
  };
}

/** Kind, five lengths and the payload's form, a byte each; then the texts that have these lengths and the payload. */
function decodeBroadcast(frame: Buffer): Message | null {
  if (frame[0] !== BROADCAST_SENT || frame.length < 7) return null;
  let offset = 7;
  const [joinRef, ref, topic, event] = [...frame.subarray(1, 6)].map((length) => {
    offset += length;
    return frame.toString('utf8', offset - length, offset);
  });
  const rest = frame.subarray(offset);
  const payload: unknown = frame[6] === JSON_PAYLOAD ? JSON.parse(rest.toString()) : rest;
  return checked([joinRef || null, ref || null, topic, 'broadcast', { type: 'broadcast', event, payload }]);
}

function encodeBroadcast(topic: string, event: string, payload: Buffer): Buffer | null {
  const texts = [Buffer.from(topic), Buffer.from(event)];
  const lengths = texts.map((text) => text.length);
  if (lengths.some((length) => length > 255)) return null;
  return Buffer.concat([Buffer.from([BROADCAST_RECEIVED, ...lengths, 0, 0]), ...texts, payload]);
}
