import { isDatabaseFault } from '../../server/databaseFault';
import { Refusal, type Service } from '../../server/requests';
import type { Backend } from '../backend';

import { createBucket, deleteBucket, emptyBucket, listBuckets, readBucket, updateBucket } from './buckets';
import type { Call } from './call';
import { download, downloadPublic, readInfo } from './download';
import { downloadSigned, signLink, signManyLinks, signUpload, uploadSigned } from './links';
import { copyObject, listObjects, moveObject, removeObjects } from './objects';
import { duplicate, invalid, noBucket, noObject, refuse, unauthorized } from './refusals';
import { upload } from './upload';

type Handler = (call: Call) => Promise<Response>;

/** The first route that fits is taken. The parts in braces are a bucket and a file's whole name in it. */
const ROUTES: [route: string, handler: Handler][] = [
  ['GET bucket', listBuckets],
  ['POST bucket', createBucket],
  ['GET bucket/{bucket}', readBucket],
  ['PUT bucket/{bucket}', updateBucket],
  ['DELETE bucket/{bucket}', deleteBucket],
  ['POST bucket/{bucket}/empty', emptyBucket],
  ['POST object/list/{bucket}', listObjects],
  ['POST object/move', moveObject],
  ['POST object/copy', copyObject],
  ['POST object/upload/sign/{bucket}/{name}', signUpload],
  ['PUT object/upload/sign/{bucket}/{name}', uploadSigned],
  ['POST object/sign/{bucket}', signManyLinks],
  ['POST object/sign/{bucket}/{name}', signLink],
  ['GET object/sign/{bucket}/{name}', downloadSigned],
  ['GET object/public/{bucket}/{name}', downloadPublic],
  ['GET object/authenticated/{bucket}/{name}', download],
  ['GET object/info/{bucket}/{name}', readInfo],
  ['GET object/{bucket}/{name}', download],
  ['POST object/{bucket}/{name}', upload],
  ['PUT object/{bucket}/{name}', upload],
  ['DELETE object/{bucket}', removeObjects],
];

const PATTERNS = ROUTES.map(([route, handler]) => {
  const pattern = route.replace('{bucket}', '(?<bucket>[^/]+)').replace('{name}', '(?<name>.+)');
  return { pattern: new RegExp(`^${pattern}$`), handler };
});

export function storageService(): Service<Backend> {
  return async (request, backend) => {
    const url = new URL(request.url);
    // Images are served as they are, whatever size is asked for.
    const path = url.pathname.slice('/storage/v1/'.length).replace(/^render\/image\//, 'object/');
    const method = request.method === 'HEAD' ? 'GET' : request.method;
    for (const { pattern, handler } of PATTERNS) {
      const found = pattern.exec(`${method} ${path}`);
      if (!found) continue;
      const { bucket = '', name = '' } = found.groups ?? {};
      try {
        return await handler({ backend, request, url, bucket: decode(bucket), name: decode(name) });
      } catch (error) {
        throw explain(error);
      }
    }
    throw refuse(404, 'NotFound', 'Not Found', `Route ${request.method}:${url.pathname} not found`);
  };
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    throw refuse(400, 'InvalidKey', 'InvalidKey', `Invalid key: ${text}`);
  }
}

/** What the database or the disk refused, in this service's words. */
function explain(error: unknown): unknown {
  if (error instanceof Refusal) return error;
  if (error instanceof Error && 'code' in error && error.code === 'ENOENT') return noObject();
  if (!isDatabaseFault(error)) return error;
  if (error.code === '42501') return unauthorized('new row violates row-level security policy');
  if (error.code === '23505') return duplicate();
  if (error.code === '23503') return noBucket();
  return error.code.startsWith('22') ? invalid(error.message) : error;
}
