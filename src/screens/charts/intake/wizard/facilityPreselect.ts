import type { MedicalFacility } from '@/api/facilities';

interface Situation {
  alreadyAttempted: boolean;
  facilities: readonly MedicalFacility[];
  currentFacilityId: string;
  /** The tent of the user's shift. */
  assignedFacilityId: string | null | undefined;
}

type Decision = { kind: 'wait' } | { kind: 'skip' } | { kind: 'apply'; facility: MedicalFacility };

/** The user's own tent is filled in once, unless they were faster. */
export function resolveFacilityPreselect({
  alreadyAttempted,
  facilities,
  currentFacilityId,
  assignedFacilityId,
}: Situation): Decision {
  if (alreadyAttempted) return { kind: 'skip' };
  if (facilities.length === 0) return { kind: 'wait' };
  if (currentFacilityId) return { kind: 'skip' };
  if (!assignedFacilityId) return { kind: 'wait' };
  const facility = facilities.find(({ id }) => id === assignedFacilityId);
  return facility ? { kind: 'apply', facility } : { kind: 'skip' };
}
