import type { Outside } from '../server/outside/outside';
import { askService, failInside } from './askService';
import type { Settings } from './settings';

const ADDRESS = 'https://api.mapbox.com/search/geocode/v6/forward';
const LONGEST_MS = 10_000;
/** Mapbox refuses a longer search. */
const FIRST_WORDS = /^(?:[^\p{L}\p{N}]*[\p{L}\p{N}]+){0,20}/u;
const LONGEST = 256;

/** Finds addresses and towns by Mapbox. */
export function placeSearch({ token }: NonNullable<Settings['places']>): Outside['findPlaces'] {
  return async ({ text, kinds = ['address', 'place'], countries = ['us'], most }) => {
    // Mapbox no longer finds venues by their names.
    const types = kinds.filter((kind) => kind !== 'poi');
    const q = FIRST_WORDS.exec(text)![0].slice(0, LONGEST).trim();
    if (!q || types.length === 0) return [];
    const search = new URLSearchParams({
      q,
      types: types.join(),
      country: countries.join(),
      limit: String(most),
      // Venues keep their positions.
      permanent: 'true',
      format: 'v5',
      access_token: token,
    });
    const { isDone, told } = await askService('The address search', `${ADDRESS}?${search}`, {
      longestMs: LONGEST_MS,
    });
    if (!isDone) return failInside('The address search refused this.', told);
    return (told as { features: unknown[] }).features;
  };
}
