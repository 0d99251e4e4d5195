/*
 * Shows the post of the active assignment, with the way there if its coordinates are known.
 * PostSection decides whether there is anything to show and whether it can go on a map. PostOnMap
 * gets its metres from useMetresTo and uses them for the pill, the section's subtitle and the
 * sheet.
 */
import { useEffect, useState } from 'react';

import { NavigationSheet } from '@/components/maps/NavigationSheet';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import type { Coordinates } from '@/lib/places/coordinates';
import { formatDistance } from '@/lib/places/formatDistance';
import { metresBetween } from '@/lib/places/metresBetween';
import { ARRIVAL_METRES } from '@/services/location/arrivalFence';
import { followPosition } from '@/services/location/followPosition';

import { DashboardSection } from './DashboardSection';

/** Where the crew waits for a call, and how far that is. */
export function PostSection() {
  const { currentPost, postLocation, hasActiveIncident, isOos } = useActiveAssignment();
  // With nothing drawn, PostOnMap isn't mounted either, so the position isn't followed during an
  // incident.
  if (!currentPost || hasActiveIncident || isOos) return null;
  // A missing location and a missing coordinate both become null, so one check covers them, and 0
  // stays a valid coordinate.
  const lat = postLocation?.lat ?? null;
  const lng = postLocation?.lng ?? null;
  if (lat !== null && lng !== null) return <PostOnMap name={currentPost} lat={lat} lng={lng} />;
  return (
    <DashboardSection accentColor="success" label="Assigned Post" pillText="On post" title={currentPost} />
  );
}

function PostOnMap({ name, lat, lng }: Coordinates & { name: string }) {
  const [isOpen, setOpen] = useState(false);
  // An unknown distance counts as being there: the pill says 'On post' and the subtitle stays
  // away. A distance of exactly ARRIVAL_METRES counts as well.
  const metres = useMetresTo(lat, lng);
  const distance = metres === null ? null : formatDistance(metres);
  return (
    <>
      <DashboardSection
        accentColor="success"
        label="Assigned Post"
        pillText={metres === null || metres <= ARRIVAL_METRES ? 'On post' : undefined}
        title={name}
        subtitle={distance && `${distance} away`}
        actions={[{ label: 'Navigate', onPress: () => setOpen(true) }]}
      />
      <NavigationSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        sheetTitle="Post Details"
        label="ASSIGNED POST"
        title={name}
        location={{ lat, lng }}
        distanceText={distance}
      />
    </>
  );
}

/** Null while the position isn't known. */
function useMetresTo(latitude: number, longitude: number): number | null {
  const [position, setPosition] = useState<Coordinates | null>(null);
  // What followPosition returns is the effect's cleanup, which ends the following when the post
  // goes away. A changed post needs no new start, because the distance is worked out again on each
  // render.
  useEffect(() => followPosition(setPosition), []);
  if (!position) return null;
  const own = { latitude: position.lat, longitude: position.lng };
  return metresBetween(own, { latitude, longitude });
}
