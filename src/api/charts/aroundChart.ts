/*
 * Describes how to read the care team and the event of a chart, each under a name that contains
 * the ids it was asked for.
 */
import type { LegacyUserId } from '../../lib/ids';
import type { Read } from '../../services/data/reads';

import { fetchCareTeamMembers, type CareTeamMember } from './careTeam';
import { fetchEventForChart, type ChartEventInfo } from './chartEvent';

/** Who is meant by the ids on a chart, in their order. */
export const careTeam = (userIds: LegacyUserId[]): Read<CareTeamMember[]> => ({
  name: ['care-team', ...userIds],
  // The members come back in the order of the ids, which the name keeps too.
  load: () => fetchCareTeamMembers(userIds),
  isKept: true,
});

export const chartEvent = (eventId: string): Read<ChartEventInfo | null> => ({
  name: ['chart-event', eventId],
  load: () => fetchEventForChart(eventId),
  isKept: true,
});
