import { isRecord, type JsonRecord } from '../../server/json';
import { bearerOf, readJson } from '../../server/requests';
import type { Identity } from '../../server/tokens';
import type { Backend } from '../backend';

import { invalid, unauthorized } from './refusals';

export interface Call {
  backend: Backend;
  request: Request;
  url: URL;
  /** The bucket that the request's path names. This and `name` are empty where it names none. */
  bucket: string;
  name: string;
}

export type Fields = JsonRecord;

export function caller({ backend, request }: Call): Identity {
  const token = bearerOf(request);
  if (!token) throw invalid("headers must have required property 'authorization'");
  const identity = backend.tokens.read(token);
  if (identity === 'expired') throw unauthorized('"exp" claim timestamp check failed');
  if (identity === 'invalid') throw unauthorized('Invalid Compact JWS');
  return identity;
}

export async function readFields(request: Request): Promise<Fields> {
  const body = await readJson(request).catch(() => null);
  if (!isRecord(body)) throw invalid('body must be object');
  return body;
}

export function textField(fields: Fields, name: string): string {
  const value = fields[name];
  if (typeof value !== 'string') throw invalid(`body/${name} must be string`);
  return value;
}

export function textsField(fields: Fields, name: string): string[] {
  const value = fields[name];
  if (!Array.isArray(value) || !value.every((item) => typeof item === 'string')) {
    throw invalid(`body/${name} must be array of strings`);
  }
  return value;
}

export function wholeNumber(value: unknown, name: string, otherwise?: number): number {
  const number = value ?? otherwise;
  if (typeof number !== 'number' || !Number.isInteger(number) || number < 0 || number > 2 ** 31) {
    throw invalid(`${name} must be a whole number`);
  }
  return number;
}
