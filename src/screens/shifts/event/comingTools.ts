/** The page offers none of these, since their screens aren't there yet. Take a name out with its feature. */
export const COMING_TOOLS = [
  'ChartIntakeMode',
  'CrewTurnoutList',
  'DispatchLite',
  'EventActivityLog',
  'EventAdmin',
  'EventSettings',
  'PatientList',
  'SiteMap',
] as const;

export type EventTool = (typeof COMING_TOOLS)[number];

export function isThere(tool: EventTool): boolean {
  return !COMING_TOOLS.includes(tool);
}
