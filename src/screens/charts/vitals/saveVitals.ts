import { addToCareTeam } from '@/api/charts/careTeam';
import type { NativeChart } from '@/api/charts/chart';
import { addVital, updateVital, type Vital, type VitalFields } from '@/api/charts/vitals';
import type { AuthUser } from '@/api/session/authUser';

interface NewSet {
  id: string;
  /** The server may have it already: then it gets what was changed since. */
  wasSent: boolean;
  fields: VitalFields;
}

/** Stores a new set, once. Who records it joins the care team, but the set counts more than the team. */
export async function storeNewSet(chart: NativeChart, set: NewSet, user: AuthUser | null): Promise<Vital> {
  const { id, wasSent, fields } = set;
  if (user?.userId && !chart.patientCareTeam.includes(user.userId)) {
    await addToCareTeam(chart.id, user.userId).catch(() => {});
  }
  const stored = await addVital(chart.id, fields, user?.chatUserId ?? null, id);
  return wasSent ? updateVital(id, fields) : stored;
}
