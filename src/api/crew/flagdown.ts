import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

import { toActiveIncident, type ActiveIncident } from '../dispatch/activeIncident';

/**
 * How long the server may take to describe the place. After that, the call is made without a description, since a patient
 * waits.
 */
const DESCRIPTION_LIMIT_MS = 5_000;

export type ArrivalMode = 'sent' | 'escorting' | 'with_patient';

/** The report of a crew member, from a unit or a tent, whom a patient has stopped. */
export interface FlagdownRequest {
  /**
   * Made once for the report, and later the id of its call. Without it, the server recognizes a repeated report by its
   * position.
   */
  id?: string;
  /** The event's legacy id. */
  eventId: string;
  userId: LegacyUserId;
  userInitials: string;
  latitude: number;
  longitude: number;
  arrivalMode?: ArrivalMode;
  unitBubbleId?: string;
  facilityBubbleId?: string;
  /** Colleagues of the tent who come along. */
  additionalCrew?: LegacyUserId[];
  onPhase?: (phase: 'describing' | 'creating') => void;
}

/** Where something is, in words. */
export interface LocationDescription {
  description: string;
  /** How the description was made, such as "ai" or "nearest_place". */
  source: string;
  /** From 0 to 1. */
  confidence: number;
}

/** Describes in words where a patient is. Null if that fails, for whatever reason. */
export async function describeFlagDownLocation(
  eventId: string,
  lat: number,
  lng: number,
  priorDescription?: string | null,
): Promise<LocationDescription | null> {
  const body = {
    event_id: eventId,
    lat,
    lng,
    ...(priorDescription && { prior_description: priorDescription }),
  };
  try {
    const asked = invokeEdgeFunction<LocationDescription>('cad-describe-location', { body });
    const { data } = await withTimeLimit(asked, DESCRIPTION_LIMIT_MS, 'cad-describe-location');
    return data?.description ? data : null;
  } catch {
    return null;
  }
}

/**
 * Makes a call for the patient. If this is repeated after a failure, the server answers with the call that it made the first
 * time.
 */
export async function generateFlagdown(request: FlagdownRequest): Promise<ActiveIncident> {
  const { id, eventId, latitude, longitude, unitBubbleId, facilityBubbleId, onPhase } = request;
  if (!unitBubbleId && !facilityBubbleId) {
    throw new Error('[MDT] generateFlagdown requires unitBubbleId or facilityBubbleId');
  }
  onPhase?.('describing');
  const place = await describeFlagDownLocation(eventId, latitude, longitude);
  onPhase?.('creating');
  const { data } = await sendAgainIfLost(() => {
    // Nothing in the generated types says that a procedure takes null.
    const report = getDataClient().rpc('create_flagdown_incident_mdt', {
      p_event_id: eventId,
      p_unit_bubble_id: unitBubbleId ?? null!,
      p_arrival_mode: request.arrivalMode ?? 'sent',
      p_latitude: latitude,
      p_longitude: longitude,
      p_user_id: request.userId,
      p_user_initials: request.userInitials,
      p_facility_bubble_id: facilityBubbleId ?? null!,
      p_additional_crew: request.additionalCrew ?? null!,
      p_location_description: place?.description ?? null!,
      p_location_ai_source: place?.source ?? null!,
      p_location_ai_confidence: place?.confidence ?? null!,
    });
    return (id ? report.setHeader('idempotency-key', id) : report).throwOnError();
  });
  const row = [data].flat()[0];
  if (!row?.id) throw new Error('[MDT] Failed to create flagdown: the server gave no incident');
  changed('incidents', eventId);
  return toActiveIncident(row);
}

interface Regeneration {
  incidentId: string;
  eventId: string;
  lat: number;
  lng: number;
  priorDescription?: string | null;
  actorInitials: string;
}

/** Describes anew where a call is. Null if no description can be made; the call then stays as it is. */
export async function regenerateIncidentLocation({
  incidentId,
  eventId,
  lat,
  lng,
  priorDescription,
  actorInitials,
}: Regeneration): Promise<{ location: string; source: string; confidence: number } | null> {
  const place = await describeFlagDownLocation(eventId, lat, lng, priorDescription);
  if (!place) return null;
  const { description, source, confidence } = place;
  const location = `Flag Down — ${description}`;
  const client = getDataClient();
  await sendAgainIfLost(() =>
    client
      .from('cad_incidents')
      .update({
        location,
        location_ai_source: source,
        location_ai_confidence: confidence,
        location_edited: false,
      })
      .eq('id', incidentId)
      .select('id')
      .single()
      .throwOnError(),
  );
  const { error } = await client.from('cad_incident_logs').insert({
    incident_id: incidentId,
    action: `📍 ${source === 'ai' ? 'AI' : 'Geocode'}: ${description} (${(confidence ?? 0).toFixed(2)}) — regenerated by ${actorInitials}`,
    actor_initials: actorInitials,
    action_type: 'generated',
    bubble_synced: false,
  });
  if (error) console.warn('[MDT] regenerateIncidentLocation log insert failed:', messageOf(error));
  return { location, source, confidence };
}
