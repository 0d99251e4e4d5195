import type { FunctionCall } from '../server/functions/call';
import { activeColleague } from './people/caller';

const MOST = 10;

/** Finds addresses and towns by the words of a search. */
export default async function findPlaces(call: FunctionCall) {
  await activeColleague(call);
  const { query, types, limit, country } = call.body;
  const features = await call.backend.outside.findPlaces({
    text: typeof query === 'string' ? query : '',
    kinds: listIn(types),
    countries: listIn(country),
    most: typeof limit === 'number' && limit >= 1 ? Math.min(Math.floor(limit), MOST) : MOST,
  });
  return { features };
}

const listIn = (value: unknown) => (typeof value === 'string' ? value.split(',') : undefined);
