import { createHash } from 'node:crypto';

import type { Sql } from '../../server/functionBackend';
import { isRecord, parseJson } from '../../server/json';
import { json } from '../../server/requests';
import type { Identity } from '../../server/tokens';
import type { Backend } from '../backend';

import { findBucket, type Bucket } from './buckets';
import { caller, type Call, type Fields } from './call';
import { keepFile, removeDiscardedFiles } from './files';
import { invalid, refuse } from './refusals';

interface Upload {
  bytes: Uint8Array;
  type: string;
  cacheControl: string;
  userMetadata: Fields;
}

export interface StoredObject {
  id: string;
  name: string;
  bucket_id: string;
  version: string;
  metadata: { size: number; mimetype: string; cacheControl: string; eTag: string };
  user_metadata: Fields;
  created_at: Date;
  updated_at: Date;
  last_accessed_at: Date;
}

/** Where a caller wants to write a file, and with whose rights. */
export interface Place {
  identity: Identity;
  ownerId: string | null;
  bucket: string;
  name: string;
  overwrite: boolean;
}

export async function upload(call: Call): Promise<Response> {
  const identity = caller(call);
  const overwrite = call.request.method === 'PUT' || call.request.headers.get('x-upsert') === 'true';
  return storeUpload(call, { ...call, identity, ownerId: identity.userId, overwrite });
}

export async function storeUpload(call: Call, place: Place): Promise<Response> {
  checkName(place.name);
  const bucket = await findBucket(call);
  const received = await readUpload(call.request);
  checkAllowed(bucket, received);
  const content = { metadata: metadataOf(received), userMetadata: received.userMetadata };
  const id = await keepFile(call.backend, received.bytes, (version) =>
    call.backend.database.as(place.identity, (sql) => writeObject(sql, place, { version, ...content })),
  );
  await removeDiscardedFiles(call.backend);
  return json({ Id: id, Key: `${place.bucket}/${place.name}` });
}

export function metadataOf({ bytes, type, cacheControl }: Omit<Upload, 'userMetadata'>) {
  return {
    eTag: `"${createHash('md5').update(bytes).digest('hex')}"`,
    size: bytes.length,
    mimetype: type,
    cacheControl,
    lastModified: new Date().toISOString(),
    contentLength: bytes.length,
    httpStatusCode: 200,
  };
}

/**
 * Asks no more rights than the task needs: a plain upload may come from somebody who is not allowed to read the file
 * afterwards, while overwriting takes the rights to read and to change it.
 */
export async function writeObject(
  sql: Sql,
  { bucket, name, ownerId, overwrite }: Omit<Place, 'identity'>,
  content: { version: string; metadata: object; userMetadata: Fields },
): Promise<string> {
  const values = [bucket, name, ownerId, content.version, content.metadata, content.userMetadata];
  const insert = `insert into storage.objects
    (bucket_id, name, owner, owner_id, version, metadata, user_metadata, id)
    values ($1, $2, $3::uuid, $3::text, $4, $5, $6, $7)`;
  const id = crypto.randomUUID();
  if (!overwrite) {
    await sql.query(insert, [...values, id]);
    return id;
  }
  const written = await sql.query<{ id: string }>(
    `${insert} on conflict (bucket_id, name) do update set
       owner = excluded.owner, owner_id = excluded.owner_id, version = excluded.version,
       metadata = excluded.metadata, user_metadata = excluded.user_metadata, updated_at = now()
     returning id`,
    [...values, id],
  );
  return written.rows[0]!.id;
}

class OnlyTried extends Error {}

/** Fails if the caller may not write a file at this place. Writes the row to find out, and takes it back. */
export async function tryToWrite(backend: Backend, place: Place): Promise<void> {
  checkName(place.name);
  try {
    await backend.database.as(place.identity, async (sql) => {
      await writeObject(sql, place, { version: crypto.randomUUID(), metadata: {}, userMetadata: {} });
      throw new OnlyTried();
    });
  } catch (error) {
    if (!(error instanceof OnlyTried)) throw error;
  }
}

export function checkName(name: string): void {
  if (!/^[\w/!.*'() &$@=;:+,?-]{1,1024}$/.test(name)) {
    throw refuse(400, 'InvalidKey', 'InvalidKey', `Invalid key: ${name}`);
  }
}

/** Reads an uploaded file, which is the request's body itself or a part of a form. */
async function readUpload(request: Request): Promise<Upload> {
  const type = request.headers.get('content-type') ?? '';
  if (!type.startsWith('multipart/form-data')) {
    const metadata = request.headers.get('x-metadata');
    return {
      bytes: new Uint8Array(await request.arrayBuffer()),
      type: type || 'application/octet-stream',
      cacheControl: request.headers.get('cache-control') ?? 'no-cache',
      userMetadata: metadata ? readMetadata(Buffer.from(metadata, 'base64').toString()) : {},
    };
  }
  const form = await request.formData().catch(() => {
    throw invalid('The form is unreadable');
  });
  // React Native's types, which apply in the whole project, know less of `FormData` than the server does.
  const parts = new Map(form as unknown as Iterable<[string, string | File]>);
  const file = [...parts.values()].find((part) => typeof part !== 'string');
  if (!file) throw invalid('The form has no file');
  const seconds = parts.get('cacheControl');
  const metadata = parts.get('metadata');
  return {
    bytes: new Uint8Array(await file.arrayBuffer()),
    type: file.type || 'application/octet-stream',
    cacheControl: typeof seconds === 'string' && /^\d+$/.test(seconds) ? `max-age=${seconds}` : 'no-cache',
    userMetadata: typeof metadata === 'string' ? readMetadata(metadata) : {},
  };
}

function readMetadata(text: string): Fields {
  try {
    const metadata: unknown = parseJson(text);
    if (isRecord(metadata)) return metadata;
  } catch {
    // Invalid JSON is refused below, like a text that is no record.
  }
  throw invalid('The metadata must be a record');
}

function checkAllowed(bucket: Bucket, { bytes, type }: Upload): void {
  if (bucket.file_size_limit !== null && bytes.length > bucket.file_size_limit) {
    throw refuse(413, 'EntityTooLarge', 'Payload too large', 'The object exceeded the maximum allowed size');
  }
  const mimeType = type.split(';')[0]!.trim().toLowerCase();
  const allowed = bucket.allowed_mime_types ?? [];
  const fits = (pattern: string) =>
    pattern.endsWith('/*')
      ? pattern === '*/*' || mimeType.startsWith(pattern.slice(0, -1))
      : pattern === mimeType;
  if (!/^[\w.+-]+\/[\w.+-]+$/.test(mimeType) || (allowed.length > 0 && !allowed.some(fits))) {
    throw refuse(415, 'InvalidMimeType', 'invalid_mime_type', `mime type ${mimeType} is not supported`);
  }
}
