/** What a line of a unit's history is about. */
const ENTRY_TYPES: Record<string, { label: string; color: string }> = {
  activated: { label: 'Activated', color: '#ffb000' },
  crew_checkin: { label: 'Crew', color: '#3ECF8E' },
  status_change: { label: 'Status', color: '#00d2ff' },
  incident_assigned: { label: 'Assigned', color: '#ff5100' },
  incident_cleared: { label: 'Cleared', color: '#338a16' },
  post_change: { label: 'Post', color: '#6441ea' },
  flagdown: { label: 'Flagdown', color: '#d00000' },
  meal_start: { label: 'Meal', color: '#ffe2c5' },
  logged_off: { label: 'Logged Off', color: '#666666' },
  gps_snapshot: { label: 'GPS', color: '#555555' },
  manual: { label: 'Note', color: '#F5A623' },
};

export const entryLooks = (type: string) => ENTRY_TYPES[type] ?? { label: type, color: '#666666' };
