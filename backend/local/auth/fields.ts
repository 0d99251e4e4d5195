import { isRecord, type JsonRecord } from '../../server/json';
import { readJson } from '../../server/requests';
import { refuse } from './refusals';

export type Fields = JsonRecord;

export async function readFields(request: Request): Promise<Fields> {
  const body = await readJson(request).catch(() => {
    throw unreadable('invalid JSON');
  });
  if (!isRecord(body)) throw unreadable('a record is needed');
  return body;
}

export function textField(fields: Fields, name: string): string | undefined {
  const value = fields[name] ?? undefined;
  if (value !== undefined && typeof value !== 'string') throw unreadable(`${name} must be a text`);
  return value;
}

export function recordField(fields: Fields, name: string): Fields | undefined {
  const value = fields[name] ?? undefined;
  if (value !== undefined && !isRecord(value)) throw unreadable(`${name} must be a record`);
  return value;
}

export function emailField(fields: Fields, name = 'email'): string | undefined {
  const email = textField(fields, name)?.toLowerCase();
  if (email && !/^[^\s@]+@[^\s@]+$/.test(email)) {
    throw refuse(400, 'validation_failed', 'Unable to validate email address: invalid format');
  }
  return email || undefined;
}

function unreadable(reason: string) {
  return refuse(400, 'bad_json', `Could not parse request body as JSON: ${reason}`);
}
