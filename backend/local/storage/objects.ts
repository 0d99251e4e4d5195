import { json } from '../../server/requests';

import { findBucket } from './buckets';
import { caller, readFields, textField, textsField, wholeNumber, type Call } from './call';
import { keepFile, removeDiscardedFiles } from './files';
import { invalid, noObject } from './refusals';
import { checkName, writeObject, type StoredObject } from './upload';

/** The hosted service deletes no more files at once. */
const MOST_REMOVED = 1000;
const SORT_COLUMNS = ['name', 'created_at', 'updated_at', 'last_accessed_at'];

/** What lies directly in a folder: first the folders in it, then the files. */
export async function listObjects(call: Call): Promise<Response> {
  const identity = caller(call);
  const fields = await readFields(call.request);
  const folder = textField(fields, 'prefix').replace(/\/*$/, '/').replace(/^\/+/, '');
  const search = fields.search === undefined ? '' : textField(fields, 'search');
  const { column, order } = (fields.sortBy ?? {}) as { column?: unknown; order?: unknown };
  const sortColumn = SORT_COLUMNS.find((known) => known === column) ?? 'name';
  const direction = order === 'desc' ? 'desc' : 'asc';

  const found = await call.backend.database.as(identity, (sql) =>
    sql.query(
      `with inside as (
         select *, substr(name, length($2) + 1) as rest from storage.objects
         where bucket_id = $1 and starts_with(name, $2)
       ), entries as (
         select distinct split_part(rest, '/', 1) as name, null::uuid as id, null::timestamptz as updated_at,
           null::timestamptz as created_at, null::timestamptz as last_accessed_at, null::jsonb as metadata
         from inside where position('/' in rest) > 0
         union all
         select rest, id, updated_at, created_at, last_accessed_at, metadata
         from inside where position('/' in rest) = 0
       )
       select * from entries where starts_with(lower(name), lower($3))
       order by id is not null, ${sortColumn} ${direction}, name ${direction} limit $4 offset $5`,
      [
        call.bucket,
        folder,
        search,
        wholeNumber(fields.limit, 'body/limit', 100),
        wholeNumber(fields.offset, 'body/offset', 0),
      ],
    ),
  );
  return json(found.rows);
}

export async function removeObjects(call: Call): Promise<Response> {
  const identity = caller(call);
  const names = textsField(await readFields(call.request), 'prefixes');
  if (names.length > MOST_REMOVED) throw invalid(`Only ${MOST_REMOVED} files can be deleted at once`);
  const removed = await call.backend.database.as(identity, (sql) =>
    sql.query('delete from storage.objects where bucket_id = $1 and name = any ($2) returning *', [
      call.bucket,
      names,
    ]),
  );
  await removeDiscardedFiles(call.backend);
  return json(removed.rows);
}

export async function moveObject(call: Call): Promise<Response> {
  const identity = caller(call);
  const { from, to } = await readJourney(call);
  const moved = await call.backend.database.as(identity, (sql) =>
    sql.query<StoredObject>(
      `update storage.objects set bucket_id = $3, name = $4, updated_at = now()
       where bucket_id = $1 and name = $2 returning *`,
      [from.bucket, from.name, to.bucket, to.name],
    ),
  );
  if (!moved.rows[0]) throw noObject();
  return json({ message: 'Successfully moved', Id: moved.rows[0].id, Key: `${to.bucket}/${to.name}` });
}

export async function copyObject(call: Call): Promise<Response> {
  const identity = caller(call);
  const { from, to } = await readJourney(call);
  const found = await call.backend.database.as(identity, (sql) =>
    sql.query<StoredObject>('select * from storage.objects where bucket_id = $1 and name = $2', [
      from.bucket,
      from.name,
    ]),
  );
  const source = found.rows[0];
  if (!source) throw noObject();
  const overwrite = call.request.headers.get('x-upsert') === 'true';
  const id = await keepFile(call.backend, source, (version) =>
    call.backend.database.as(identity, (sql) =>
      writeObject(
        sql,
        { ...to, ownerId: identity.userId, overwrite },
        { version, metadata: source.metadata, userMetadata: source.user_metadata },
      ),
    ),
  );
  await removeDiscardedFiles(call.backend);
  return json({ Id: id, Key: `${to.bucket}/${to.name}` });
}

async function readJourney(call: Call) {
  const fields = await readFields(call.request);
  const from = { bucket: textField(fields, 'bucketId'), name: textField(fields, 'sourceKey') };
  const to = {
    bucket: fields.destinationBucket ? textField(fields, 'destinationBucket') : from.bucket,
    name: textField(fields, 'destinationKey'),
  };
  checkName(to.name);
  if (from.bucket === to.bucket && from.name === to.name)
    throw invalid('Source and destination are the same');
  await findBucket({ ...call, bucket: to.bucket });
  return { from, to };
}
