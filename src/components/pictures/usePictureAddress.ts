import { useEffect, useState } from 'react';

import { forgetSignedLink, signedLink } from '@/services/pictures/signedLinks';

/** A file in a private bucket. */
export interface StoredPlace {
  bucket: string;
  path: string;
}

export type PictureSource = string | StoredPlace;

/** The address at which a picture can be read now. It is null until it is known, and `failed` says that it can't be read. */
export function usePictureAddress(source: PictureSource) {
  const key = typeof source === 'string' ? source : `${source.bucket}/${source.path}`;
  const [found, setFound] = useState<{ key: string; address: string | null } | null>(null);
  const [attempt, setAttempt] = useState(0);
  const { bucket, path } = typeof source === 'string' ? { bucket: null, path: source } : source;

  useEffect(() => {
    if (bucket === null) return;
    let isWanted = true;
    const take = (address: string | null) => isWanted && setFound({ key, address });
    signedLink(bucket, path).then(take, () => take(null));
    return () => void (isWanted = false);
  }, [key, bucket, path, attempt]);

  const held = found?.key === key ? found : null;
  return {
    address: bucket === null ? path : (held?.address ?? null),
    failed: held !== null && held.address === null,
    retry() {
      if (bucket !== null) forgetSignedLink(bucket, path);
      setAttempt(attempt + 1);
    },
  };
}
