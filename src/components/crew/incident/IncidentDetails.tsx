/*
 * Shows a call's location, its details and the units on it in one card, and lets a crew ask for a
 * new AI text of the location. The texts come from the incident that is passed in, while the units
 * come from a separate load for the whole event. A row appears only when it has something to show,
 * and the regenerate button only when the call has both coordinates. `Regenerate` keeps no copy of
 * the text it gets, so the card goes on showing whatever the incident prop holds.
 */
import { regenerateIncidentLocation } from '@/api/crew/flagdown';
import { unitsOnCalls, type ActiveIncident } from '@/api/dispatch/activeIncident';
import { cleanIncidentLocation } from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Spinner } from '@/components/basics/Spinner';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';
import { colors } from '@/theme/tokens';
import { Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { useSending } from '@/components/forms/useSending';
import { feel } from '@/services/device/feel';

import { describeAiSource, stripFlagDownPrefix } from './incidentTexts';

/** Where a call is, what has happened, and which units are on it. */
export function IncidentDetails({ incident }: { incident: ActiveIncident }) {
  const { unitIdSearchable } = useActiveAssignment();
  const { id, eventId, location, details } = incident;
  // One load serves the calls of the event, and this call's units are picked out by its id. Before
  // the load has data, or when it holds no entry for this call, the result is undefined and the
  // units row stays away.
  const units = useLoadedOverScreens(unitsOnCalls(eventId)).data?.[id];
  const ownColor = colors.hvRed;
  const otherColor = useColor('inputBackground');
  const otherInk = useColor('textPrimary');
  // This has to come after the hooks above, because React needs the same hooks in the same order
  // on every render, also when a text or the units arrive later. An empty text counts as a missing
  // one.
  if (!location && !details && !units) return null;
  return (
    <Card gap="md" background="card">
      <SectionTitle title="DETAILS" />
      {location && <LocationRow incident={incident} location={location} />}
      {details && (
        <Row gap="sm" align="start">
          <RowIcon name="document-text-outline" />
          <Text fill size="action">
            {details}
          </Text>
        </Row>
      )}
      {units && (
        <Row gap="sm" align="start">
          <RowIcon name="people-outline" />
          <Row fill wrap gap={6}>
            {units.map((unit) => (
              <Badge
                isFilled
                key={unit}
                label={unit}
                tone={unit === unitIdSearchable ? ownColor : otherColor}
                ink={unit === unitIdSearchable ? colors.white : otherInk}
              />
            ))}
          </Row>
        </Row>
      )}
    </Card>
  );
}

function RowIcon({ name }: { name: IconName }) {
  return <Icon name={name} size={22} color="iconSecondary" />;
}

function LocationRow({ incident, location }: { incident: ActiveIncident; location: string }) {
  function tellSource() {
    feel('choice');
    showAlert('Location source', describeAiSource(incident));
  }
  // The coordinates are compared with null below and not tested for truth, because 0 is a valid
  // latitude and longitude.
  const { locationLat: lat, locationLng: lng } = incident;
  return (
    <Row gap="sm">
      <RowIcon name="location-outline" />
      <Touchable accessibilityRole="text" delayLongPress={400} onLongPress={tellSource} style={{ flex: 1 }}>
        <Text size="action" weight="semiBold">
          {cleanIncidentLocation(location)}
        </Text>
      </Touchable>
      {lat !== null && lng !== null && <Regenerate incident={incident} lat={lat} lng={lng} />}
    </Row>
  );
}

/**
 * Gives the same text whatever went wrong: a request that was rejected and an answer without a
 * description look alike to the crew.
 */
const NOT_REGENERATED = {
  explain: () => ({
    title: 'Could not regenerate',
    message: 'The AI describer did not return a description. Try again in a moment.',
  }),
};

/**
 * Takes the coordinates as plain numbers, so the null check in `LocationRow` has to come before it
 * is rendered.
 */
function Regenerate({ incident, lat, lng }: { incident: ActiveIncident; lat: number; lng: number }) {
  const { user } = useAuth();
  const { isSending: isBusy, run } = useSending();
  const { id, eventId, location, locationEdited, locationAiSource } = incident;

  async function regenerate(): Promise<void> {
    // The old text goes along without its prefix, "Flag Down — Gate 4 food court" as "Gate 4 food
    // court". A missing user or an empty first name is sent as "?".
    const made = await regenerateIncidentLocation({
      incidentId: id,
      eventId,
      lat,
      lng,
      priorDescription: stripFlagDownPrefix(location),
      actorInitials: user?.firstName.slice(0, 1).toUpperCase() || '?',
    });
    // An answer without a description has to reject like a failed request, so that `run` learns of
    // it and the success feedback below is skipped.
    if (!made) throw new Error('There is no description');
    feel('success');
  }

  // An edited text is tested first, so the sparkles are muted even while the source still says
  // "ai". Red is left for an AI text that has not been edited.
  return (
    <Touchable
      accessibilityLabel="Regenerate AI location description"
      accessibilityHint="Long-press the location text to see the source."
      aria-busy={isBusy}
      disabled={isBusy}
      onPress={() => void run(regenerate, NOT_REGENERATED)}
      style={{ alignItems: 'center' }}
    >
      {isBusy ? (
        <Spinner color="iconSecondary" />
      ) : (
        <Icon
          name="sparkles"
          color={locationEdited ? 'iconMuted' : locationAiSource === 'ai' ? colors.hvRed : 'iconSecondary'}
        />
      )}
    </Touchable>
  );
}
