import type { Sql } from '../../server/functionBackend';
import { json } from '../../server/requests';

import { caller, readFields, textField, textsField, wholeNumber, type Call, type Fields } from './call';
import { removeDiscardedFiles } from './files';
import { invalid, noBucket, refuse } from './refusals';

const BYTES: Record<string, number> = { b: 1, kb: 1e3, mb: 1e6, gb: 1e9 };
const SORT_COLUMNS = ['id', 'name', 'created_at', 'updated_at'];

export interface Bucket {
  id: string;
  public: boolean;
  file_size_limit: number | null;
  allowed_mime_types: string[] | null;
}

/** The bucket that the request names. Everybody may know of it, as its files have access rules of their own. */
export async function findBucket({ backend, bucket }: Call): Promise<Bucket> {
  const found = await backend.database.asOwner((sql) =>
    sql.query<Bucket>('select * from storage.buckets where id = $1', [bucket]),
  );
  if (!found.rows[0]) throw noBucket();
  return found.rows[0];
}

export async function listBuckets(call: Call): Promise<Response> {
  const { searchParams } = call.url;
  const number = (name: string, otherwise: number) =>
    wholeNumber(Number(searchParams.get(name) ?? otherwise), name);
  const column = searchParams.get('sortColumn') ?? 'name';
  if (!SORT_COLUMNS.includes(column)) throw invalid(`sortColumn must be one of ${SORT_COLUMNS.join(', ')}`);
  const direction = searchParams.get('sortOrder') === 'desc' ? 'desc' : 'asc';
  const found = await call.backend.database.as(caller(call), (sql) =>
    sql.query(
      `select * from storage.buckets where position(lower($1) in lower(name)) > 0
       order by ${column} ${direction} limit $2 offset $3`,
      [searchParams.get('search') ?? '', number('limit', 100), number('offset', 0)],
    ),
  );
  return json(found.rows);
}

export async function readBucket(call: Call): Promise<Response> {
  return json(await call.backend.database.as(caller(call), (sql) => visibleBucket(sql, call.bucket)));
}

export async function createBucket(call: Call): Promise<Response> {
  const identity = caller(call);
  const fields = await readFields(call.request);
  const name = textField(fields, 'name');
  if (!/^[\w!.*'() &$@=;:+,?-]{1,100}$/.test(name)) {
    throw refuse(400, 'InvalidBucketName', 'Invalid Input', 'Bucket name invalid');
  }
  await call.backend.database.as(identity, (sql) =>
    sql.query(
      `insert into storage.buckets (id, name, owner, public, file_size_limit, allowed_mime_types)
       values ($1, $1, $2, $3, $4, $5)`,
      [name, identity.userId, fields.public === true, sizeLimit(fields) ?? null, mimeTypes(fields) ?? null],
    ),
  );
  return json({ name });
}

export async function updateBucket(call: Call): Promise<Response> {
  const identity = caller(call);
  const fields = await readFields(call.request);
  await call.backend.database.as(identity, async (sql) => {
    const bucket = await visibleBucket(sql, call.bucket);
    const [limit, types] = [sizeLimit(fields), mimeTypes(fields)];
    await sql.query(
      `update storage.buckets set public = $2, file_size_limit = $3, allowed_mime_types = $4, updated_at = now()
       where id = $1`,
      [
        call.bucket,
        typeof fields.public === 'boolean' ? fields.public : bucket.public,
        limit === undefined ? bucket.file_size_limit : limit,
        types === undefined ? bucket.allowed_mime_types : types,
      ],
    );
  });
  return json({ message: 'Successfully updated' });
}

export async function emptyBucket(call: Call): Promise<Response> {
  await call.backend.database.as(caller(call), async (sql) => {
    await visibleBucket(sql, call.bucket);
    await sql.query('delete from storage.objects where bucket_id = $1', [call.bucket]);
  });
  await removeDiscardedFiles(call.backend);
  return json({ message: 'Successfully emptied' });
}

export async function deleteBucket(call: Call): Promise<Response> {
  const identity = caller(call);
  await call.backend.database.as(identity, (sql) => visibleBucket(sql, call.bucket));
  const files = await call.backend.database.asOwner((sql) =>
    sql.query('select from storage.objects where bucket_id = $1 limit 1', [call.bucket]),
  );
  if (files.rows.length > 0) {
    throw refuse(409, 'InvalidRequest', 'InvalidRequest', 'The bucket you tried to delete is not empty');
  }
  await call.backend.database.as(identity, (sql) =>
    sql.query('delete from storage.buckets where id = $1', [call.bucket]),
  );
  return json({ message: 'Successfully deleted' });
}

async function visibleBucket(sql: Sql, id: string): Promise<Bucket> {
  const found = await sql.query<Bucket>('select * from storage.buckets where id = $1', [id]);
  if (!found.rows[0]) throw noBucket();
  return found.rows[0];
}

/**
 * The size limit in bytes. Clients may also send it as a text such as `5MB`. Null means no limit, undefined that none was
 * sent.
 */
function sizeLimit({ file_size_limit: limit }: Fields): number | null | undefined {
  if (limit === undefined || limit === null) return limit;
  const parts = /^(\d+(?:\.\d+)?)(b|kb|mb|gb)?$/i.exec(String(limit));
  if (!parts) throw invalid('body/file_size_limit must be a size');
  const bytes = Math.floor(Number(parts[1]) * BYTES[parts[2]?.toLowerCase() ?? 'b']!);
  if (!Number.isSafeInteger(bytes)) throw invalid('body/file_size_limit is too large');
  return bytes;
}

function mimeTypes(fields: Fields): string[] | null | undefined {
  const types = fields.allowed_mime_types;
  return types === undefined || types === null ? types : textsField(fields, 'allowed_mime_types');
}
