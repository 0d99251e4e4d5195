import { readFile } from 'node:fs/promises';

import { json } from '../../server/requests';

import { findBucket } from './buckets';
import { caller, type Call } from './call';
import { filePath } from './files';
import { noBucket, noObject, refuse } from './refusals';
import type { StoredObject } from './upload';

/** Types of files that a browser only shows. All others could run as a page of this address, so they open in a sandbox. */
const INERT_TYPES = /^(image\/(?!svg)|audio\/|video\/|font\/|application\/pdf|text\/plain)/i;

export async function downloadPublic(call: Call): Promise<Response> {
  if (!(await findBucket(call)).public) throw noBucket();
  return serve(call, await findObject(call));
}

export async function download(call: Call): Promise<Response> {
  return serve(call, await readableObject(call));
}

export async function readInfo(call: Call): Promise<Response> {
  const object = await readableObject(call);
  return json({
    id: object.id,
    name: object.name,
    bucket_id: object.bucket_id,
    version: object.version,
    size: object.metadata.size,
    content_type: object.metadata.mimetype,
    cache_control: object.metadata.cacheControl,
    etag: object.metadata.eTag,
    metadata: object.user_metadata,
    last_modified: object.updated_at,
    created_at: object.created_at,
  });
}

/** Finds a file whatever the caller's rights are, which must have been checked before. */
export async function findObject({ backend, bucket, name }: Call): Promise<StoredObject> {
  const found = await backend.database.asOwner((sql) =>
    sql.query<StoredObject>('select * from storage.objects where bucket_id = $1 and name = $2', [
      bucket,
      name,
    ]),
  );
  if (!found.rows[0]) throw noObject();
  return found.rows[0];
}

async function readableObject(call: Call): Promise<StoredObject> {
  const identity = caller(call);
  if ((await findBucket(call)).public) return findObject(call);
  const found = await call.backend.database.as(identity, (sql) =>
    sql.query<StoredObject>('select * from storage.objects where bucket_id = $1 and name = $2', [
      call.bucket,
      call.name,
    ]),
  );
  if (!found.rows[0]) throw noObject();
  return found.rows[0];
}

export async function serve({ backend, request, url }: Call, object: StoredObject): Promise<Response> {
  const { metadata } = object;
  const headers = new Headers({
    'content-type': metadata.mimetype,
    'cache-control': metadata.cacheControl,
    etag: metadata.eTag,
    'last-modified': object.updated_at.toUTCString(),
    'accept-ranges': 'bytes',
    'x-content-type-options': 'nosniff',
  });
  if (!INERT_TYPES.test(metadata.mimetype)) {
    headers.set('content-security-policy', "default-src 'none'; style-src 'unsafe-inline'; sandbox");
  }
  const saveAs = url.searchParams.get('download');
  if (saveAs !== null) {
    const name = encodeURIComponent(saveAs || object.name.split('/').at(-1)!);
    headers.set('content-disposition', `attachment; filename*=UTF-8''${name}`);
  }
  if (request.headers.get('if-none-match') === metadata.eTag)
    return new Response(null, { status: 304, headers });

  const bytes = await readFile(filePath(backend, object.version));
  const range = readRange(request.headers.get('range'), bytes.length);
  if (!range) {
    headers.set('content-length', String(bytes.length));
    return new Response(bytes, { headers });
  }
  headers.set('content-length', String(range.end - range.start));
  headers.set('content-range', `bytes ${range.start}-${range.end - 1}/${bytes.length}`);
  return new Response(bytes.subarray(range.start, range.end), { status: 206, headers });
}

/**
 * The range of bytes that the client asks for. For several ranges or an unclear one it gets the whole file, which is always
 * a valid answer.
 */
function readRange(header: string | null, size: number): { start: number; end: number } | null {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!first && !last) return null;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(size, Number(last) + 1) : size;
  if (start >= end) throw refuse(416, 'InvalidRange', 'InvalidRange', 'The range is not satisfiable');
  return { start, end };
}
