/**
 * Holds a fixed list of airports, each with its time zone, and finds entries in it either by exact
 * code or by a piece of typed text. Both lookups read the same array and ignore case and outer
 * spaces. The order of the array is also the order of the search results, and it decides which
 * matches are cut off when there are too many. Nothing here changes the list after it is built.
 */
export interface Airport {
  /** The IATA code. */
  code: string;
  name: string;
  city: string;
  state: string;
  tz: string;
}

const EAST = 'America/New_York';
const CENTRAL = 'America/Chicago';
/**
 * Phoenix has a zone of its own in the list, because Arizona's clocks don't change in summer as
 * Denver's do.
 */
const MOUNTAIN = 'America/Denver';
const WEST = 'America/Los_Angeles';

/** The airports from which people can choose to fly. */
export const AIRPORTS: readonly Airport[] = (
  [
    ['ATL', 'Hartsfield–Jackson', 'Atlanta', 'GA', EAST],
    ['BWI', 'Baltimore/Washington Intl', 'Baltimore', 'MD', EAST],
    ['BOS', 'Logan Intl', 'Boston', 'MA', EAST],
    ['CLT', 'Charlotte Douglas', 'Charlotte', 'NC', EAST],
    ['MDW', 'Midway', 'Chicago', 'IL', CENTRAL],
    ['ORD', "O'Hare Intl", 'Chicago', 'IL', CENTRAL],
    ['DFW', 'Dallas/Fort Worth', 'Dallas', 'TX', CENTRAL],
    ['DEN', 'Denver Intl', 'Denver', 'CO', MOUNTAIN],
    ['DTW', 'Detroit Metro', 'Detroit', 'MI', EAST],
    ['IAH', 'George Bush', 'Houston', 'TX', CENTRAL],
    ['LAS', 'Harry Reid Intl', 'Las Vegas', 'NV', WEST],
    ['LAX', 'Los Angeles Intl', 'Los Angeles', 'CA', WEST],
    ['MIA', 'Miami Intl', 'Miami', 'FL', EAST],
    ['MSP', 'Minneapolis–St Paul', 'Minneapolis', 'MN', CENTRAL],
    ['BNA', 'Nashville Intl', 'Nashville', 'TN', CENTRAL],
    ['JFK', 'John F. Kennedy', 'New York', 'NY', EAST],
    ['LGA', 'LaGuardia', 'New York', 'NY', EAST],
    ['EWR', 'Newark Liberty', 'Newark', 'NJ', EAST],
    ['MCO', 'Orlando Intl', 'Orlando', 'FL', EAST],
    ['PHL', 'Philadelphia Intl', 'Philadelphia', 'PA', EAST],
    ['PHX', 'Sky Harbor', 'Phoenix', 'AZ', 'America/Phoenix'],
    ['PIT', 'Pittsburgh Intl', 'Pittsburgh', 'PA', EAST],
    ['PDX', 'Portland Intl', 'Portland', 'OR', WEST],
    ['RDU', 'Raleigh–Durham', 'Raleigh', 'NC', EAST],
    ['SLC', 'Salt Lake City', 'Salt Lake City', 'UT', MOUNTAIN],
    ['SAN', 'San Diego Intl', 'San Diego', 'CA', WEST],
    ['SFO', 'San Francisco Intl', 'San Francisco', 'CA', WEST],
    ['SEA', 'Seattle–Tacoma', 'Seattle', 'WA', WEST],
    ['TPA', 'Tampa Intl', 'Tampa', 'FL', EAST],
    ['DCA', 'Reagan National', 'Washington', 'DC', EAST],
    ['IAD', 'Dulles Intl', 'Washington', 'DC', EAST],
  ] as const
).map(([code, name, city, state, tz]) => ({ code, name, city, state, tz }));

const MOST_FOUND = 8;

/**
 * A missing code becomes undefined, which equals no entry's code, so missing and unknown codes
 * both give null.
 */
export function findAirport(code: string | null | undefined): Airport | null {
  const wanted = code?.trim().toUpperCase();
  return AIRPORTS.find((airport) => airport.code === wanted) ?? null;
}

/** By code, city or name. */
export function searchAirports(text: string): Airport[] {
  const wanted = text.trim().toLowerCase();
  // Every text contains the empty string, so without this line a blank search would give the first
  // eight airports.
  if (!wanted) return [];
  return AIRPORTS.filter(({ code, city, name }) =>
    [code, city, name].some((field) => field.toLowerCase().includes(wanted)),
  ).slice(0, MOST_FOUND);
}

/** ATL — Atlanta (Hartsfield–Jackson) */
export const describeAirport = ({ code, city, name }: Airport): string => `${code} — ${city} (${name})`;
