import { json } from '../../server/requests';
import { SERVICE } from '../../server/tokens';
import type { Backend } from '../backend';

import { findBucket } from './buckets';
import { caller, readFields, textsField, wholeNumber, type Call } from './call';
import { findObject, serve } from './download';
import { invalid, noObject, refuse } from './refusals';
import { storeUpload, tryToWrite } from './upload';

const UPLOAD_SECONDS = 2 * 60 * 60;

type Purpose = 'download' | 'upload';

export async function signLink(call: Call): Promise<Response> {
  const [link] = await signLinks(call, [call.name], await readFields(call.request));
  if (!link?.signedURL) throw noObject();
  return json({ signedURL: link.signedURL });
}

export async function signManyLinks(call: Call): Promise<Response> {
  const fields = await readFields(call.request);
  return json(await signLinks(call, textsField(fields, 'paths'), fields));
}

export async function downloadSigned(call: Call): Promise<Response> {
  readLink(call, 'download');
  return serve(call, await findObject(call));
}

export async function signUpload(call: Call): Promise<Response> {
  const identity = caller(call);
  const overwrite = call.request.headers.get('x-upsert') === 'true';
  await findBucket(call);
  await tryToWrite(call.backend, { ...call, identity, ownerId: identity.userId, overwrite });
  const file = `${call.bucket}/${call.name}`;
  const token = sign(call.backend, 'upload', file, UPLOAD_SECONDS, { owner: identity.userId, overwrite });
  return json({ url: `/object/upload/sign/${file}?token=${token}`, token });
}

/** The right to write was checked when the link was made. */
export async function uploadSigned(call: Call): Promise<Response> {
  const { owner, overwrite } = readLink(call, 'upload');
  return storeUpload(call, { ...call, identity: SERVICE, ownerId: owner, overwrite });
}

async function signLinks(call: Call, names: string[], { expiresIn }: Record<string, unknown>) {
  const seconds = wholeNumber(expiresIn, 'body/expiresIn');
  if (seconds === 0) throw invalid('body/expiresIn must be >= 1');
  const found = await call.backend.database.as(caller(call), (sql) =>
    sql.query<{ name: string }>('select name from storage.objects where bucket_id = $1 and name = any ($2)', [
      call.bucket,
      names,
    ]),
  );
  const readable = new Set(found.rows.map(({ name }) => name));
  return names.map((name) => {
    if (!readable.has(name)) {
      const error = 'Either the object does not exist or you do not have access to it';
      return { path: name, signedURL: null, error };
    }
    const file = `${call.bucket}/${name}`;
    const token = sign(call.backend, 'download', file, seconds);
    return { path: name, signedURL: `/object/sign/${file}?token=${token}`, error: null };
  });
}

function sign(backend: Backend, purpose: Purpose, file: string, seconds: number, more: object = {}): string {
  return backend.tokens.sign({ ...more, purpose, url: file }, seconds);
}

function readLink({ backend, url, bucket, name }: Call, purpose: Purpose) {
  const claims = backend.tokens.readClaims(url.searchParams.get('token') ?? '');
  if (claims === 'expired') {
    throw refuse(400, 'InvalidJWT', 'InvalidJWT', '"exp" claim timestamp check failed');
  }
  if (claims === 'invalid' || claims.purpose !== purpose || claims.url !== `${bucket}/${name}`) {
    throw refuse(400, 'InvalidSignature', 'InvalidSignature', 'Invalid signature');
  }
  return { owner: (claims.owner ?? null) as string | null, overwrite: claims.overwrite === true };
}
