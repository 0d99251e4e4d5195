/*
 * Shows the incident of the active assignment with its status, type, place and buttons, or nothing
 * if there is none. 'Update status' and 'Details' open the same sheet, which belongs to the
 * context; 'Navigate' opens one that is kept here.
 */
import { useState } from 'react';

import { cleanIncidentLocation, getUnitStatusColor } from '@/api/dispatch/vocabulary';
import { NavigationSheet } from '@/components/maps/NavigationSheet';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';

import { DashboardSection } from './DashboardSection';

/** The call that the crew works. */
export function IncidentSection() {
  const { incident, unitStatus, setSheetOpen } = useActiveAssignment();
  const [isNavigating, setNavigating] = useState(false);
  // The hooks have to stay above this return, as React needs the same ones on each render.
  if (!incident) return null;
  const { incidentNum, callTypeLabel, callType, priority, locationLat: lat, locationLng: lng } = incident;
  // A completed incident still shows, labelled 'Closed', but can't be navigated to.
  const isClosed = incident.status === 'Completed';
  const type = callTypeLabel || callType || 'Incident';
  // Decides on both the button and the navigation sheet. The comparison with null lets a
  // coordinate of 0 through.
  const place = !isClosed && lat !== null && lng !== null ? { lat, lng } : null;
  const location = incident.location && cleanIncidentLocation(incident.location);
  // A location that reads just like the title would say the same thing twice, so it is dropped.
  // The comparison uses the cleaned text.
  const where = location === type ? null : location;
  const openSheet = () => setSheetOpen(true);
  return (
    <>
      <DashboardSection
        accentColor={getUnitStatusColor(unitStatus ?? '') as `#${string}`}
        label={`${isClosed ? 'Closed' : 'Active'} Incident · #${incidentNum}`}
        pillText={unitStatus ?? undefined}
        title={priority === null ? type : `${type} · Priority ${priority}`}
        subtitle={where}
        actions={[
          ...(place ? [{ label: 'Navigate', onPress: () => setNavigating(true) }] : []),
          { label: 'Update status', onPress: openSheet },
          { label: 'Details', onPress: openSheet },
        ]}
      />
      {place && (
        <NavigationSheet
          visible={isNavigating}
          onClose={() => setNavigating(false)}
          label="ACTIVE INCIDENT"
          title={type}
          subtitle={where}
          location={place}
        />
      )}
    </>
  );
}
