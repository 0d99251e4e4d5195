import { geocodeSearch, isInTown, type LocationSuggestion } from '@/api/venues/addressSearch';
import { getStateById, getStateNameById, isStatesCacheReady } from '@/api/usStates';
import { createVenue, managedVenue, updateVenue, type VenueInput, type VenuePin } from '@/api/venues/managed';
import { newLocalId } from '@/api/scheduling/newId';
import { venueTimeZone } from '@/api/venues/directory';
import { describeMovedClocks } from '@/api/venues/movedClocks';
import { setPendingCreatedVenue } from '@/components/editors/searchResult';
import { useForm } from '@/components/forms/useForm';
import { useLoaded } from '@/contexts/data/useLoaded';
import { loadNow } from '@/services/data/reads';

export interface VenueValues extends VenueInput {
  /** The pin of the place that was chosen on this visit. */
  pin: VenuePin | null;
}

const NEW_VENUE: VenueValues = {
  name: '',
  streetAddress: '',
  city: '',
  state: '',
  zipCode: '',
  w3w: '',
  type: '',
  division: 'Halvoric',
  mainPocName: '',
  mainPocPhone: '',
  notes: '',
  active: true,
  isRestricted: false,
  reportRecipients: [],
  pin: null,
};

const LABELS = {
  mainPocName: 'POC Name',
  mainPocPhone: 'POC Phone',
  w3w: 'what3words',
  isRestricted: 'Restricted Venue',
};

const ADDRESS = ['streetAddress', 'city', 'state', 'zipCode'] as const;
const NOT_PLACED =
  'The address couldn’t be verified, so the map pin was cleared. Use the Location search to set it.';

const ASK_FOR_TIMES = 'That place is in another time zone. Check its upcoming events and their shifts.';

type Told = [title: string, message: string];

interface VenueFormOptions {
  venueId: string | null;
  /** Undefined while it hasn't been read. */
  stored: VenueInput | null | undefined;
  /** The field key of the picker that gets a new venue. */
  returnFieldKey?: string;
  onSaved: () => void;
}

export function useVenueForm({ venueId, stored, returnFieldKey, onSaved }: VenueFormOptions) {
  const recordOf = (venue: VenueInput | null | undefined) => venue && { ...venue, pin: null };
  const record = venueId === null ? NEW_VENUE : recordOf(stored);
  const zone = useLoaded(venueId === null ? null : venueTimeZone(venueId)).data;

  async function send(
    changes: Partial<VenueValues>,
    { pin: chosen, ...venue }: VenueValues,
    id: string,
  ): Promise<Told> {
    const isMoved = venueId === null || ADDRESS.some((part) => part in changes);
    const pin = chosen ?? (isMoved ? await findPin(venue) : undefined);
    const note = pin === null && venue.streetAddress.trim() ? `\n\n${NOT_PLACED}` : '';
    const name = venue.name.trim();
    if (venueId !== null) {
      const { pin: _, ...changed } = changes;
      const newZone = await updateVenue(
        venueId,
        { ...changed, ...(changed.name !== undefined && { name }) },
        pin,
      );
      // The venue is saved, even if its events' times can't be compared.
      const moved = await describeMovedClocks(venueId, zone ?? null, newZone).catch(() => ASK_FOR_TIMES);
      const message = `"${name}" updated.${note}`;
      return moved ? ['Check the times', `${message}\n\n${moved}`] : ['Venue saved', message];
    }
    const created = await createVenue(id, { ...venue, name: withState(name, venue.state) }, pin ?? null);
    if (returnFieldKey) setPendingCreatedVenue(returnFieldKey, created);
    return ['Venue created', `"${created.name}" added.${note}`];
  }

  const form = useForm<VenueValues, Told>(record, send, {
    draftKey: venueId === null ? 'new venue' : `venue ${venueId}`,
    isNew: venueId === null,
    makeId: () => newLocalId('venue'),
    readAgain: venueId === null ? undefined : async () => recordOf(await loadNow(managedVenue(venueId))),
    labels: LABELS,
    inWords: ({ state }) => ({ state: getStateNameById(state) || undefined }),
    failureTitle: 'Error',
    failureMessage: 'Failed to save venue',
    success: (told) => told,
    then: onSaved,
  });

  return {
    form,
    takePlace: (place: LocationSuggestion) => form.values && form.change(at(place, form.values)),
  };
}

/** A new venue's name begins with its state, where events find it. */
function withState(name: string, state: string): string {
  const prefix = `${state.trim()} / `;
  return state.trim() && !name.startsWith(prefix) ? prefix + name : name;
}

/** Fills in a chosen place. Missing parts stay if the town is the same, but no old pin: it would lead crews astray. */
function at(place: LocationSuggestion, values: VenueValues): Partial<VenueValues> {
  const { primary, streetAddress, stateAbbreviation, latitude, longitude } = place;
  const isPlaced = latitude !== 0 || longitude !== 0;
  const city = place.city || (streetAddress ? '' : primary);
  const isNear = !values.city || !city || values.city === city;
  const kept = isNear ? values : NEW_VENUE;
  return {
    name: values.name.trim() || (primary !== streetAddress ? primary : ''),
    streetAddress: streetAddress || kept.streetAddress,
    city: city || kept.city,
    // The same state under another name would take the venue's own time zone away.
    state: isSameState(values.state, stateAbbreviation) ? values.state : stateAbbreviation || kept.state,
    zipCode: place.zipCode || kept.zipCode,
    pin: isPlaced ? { address: place.placeName, lat: latitude, lng: longitude } : null,
  };
}

const isSameState = (stored: string, abbreviation: string) =>
  isStatesCacheReady() && getStateById(stored)?.abbreviation === abbreviation;

/** Null for an address that isn't known, or that can't be looked up now. */
async function findPin({ streetAddress, city, state, zipCode }: VenueInput): Promise<VenuePin | null> {
  if (!streetAddress.trim()) return null;
  const stateCode = /^[a-z]{2,3}$/i.test(state.trim()) ? state : '';
  const query = [streetAddress, city, stateCode, zipCode].map((part) => part.trim()).filter(Boolean);
  const [place] = await geocodeSearch(query.join(', '), {
    limit: 1,
    types: 'address',
    autocomplete: false,
  }).catch(() => []);
  if (!place || (place.latitude === 0 && place.longitude === 0)) return null;
  if (!isInTown(place, { city, state, zipCode })) return null;
  return { address: place.placeName, lat: place.latitude, lng: place.longitude };
}
