/** The parts of a venue's row that say where it lies. Older rows hold the whole address as JSON, or as plain text. */
export interface VenueAddressRow {
  full_address?: unknown;
  street_address?: unknown;
  city?: unknown;
  state?: unknown;
  zip_code?: unknown;
}

export interface VenueLocation {
  address: string;
  latitude?: number;
  longitude?: number;
}

export function resolveVenueLocation(venue: VenueAddressRow | null | undefined): VenueLocation {
  if (!venue) return { address: '' };
  const whole = readWholeAddress(venue.full_address);
  const { address, lat, lng } =
    typeof whole === 'object' && whole !== null ? (whole as Record<string, unknown>) : {};
  return {
    address: textOf(address) || composeStructuredAddress(venue),
    ...(typeof lat === 'number' && { latitude: lat }),
    ...(typeof lng === 'number' && { longitude: lng }),
  };
}

function readWholeAddress(value: unknown): unknown {
  const text = textOf(value);
  if (!text) return value;
  try {
    return JSON.parse(text);
  } catch {
    return { address: text };
  }
}

/** A venue's address on one line, such as "1 Main St, Austin, TX 78701". Missing parts are left out. */
export function composeStructuredAddress(venue: VenueAddressRow): string {
  const state = textOf(venue.state);
  const stateCode = /^[a-z]{2,3}$/i.test(state) ? state.toUpperCase() : '';
  const region = [stateCode, textOf(venue.zip_code)].filter(Boolean).join(' ');
  return [textOf(venue.street_address), textOf(venue.city), region].filter(Boolean).join(', ');
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
