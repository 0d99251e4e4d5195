import { colors } from '@/theme/tokens';

export const UNIT_STATUS_COLORS: Readonly<Record<string, string>> = {
  Assigned: '#00d2ff',
  'En Route': '#ffda50',
  'On Scene': '#ff5100',
  'Patient Contact': '#d00000',
  'Ext Patient Care': '#d00000',
  Transporting: '#ef2595',
  Arrival: '#6441ea',
  'Ext Arrival': '#6441ea',
  'Start of Shift': '#ffb000',
  'End of Shift': '#CC8800',
  Available: '#338a16',
  'OOS - Meal Break': '#ffe2c5',
  'OOS - Facilities Break': '#007fff',
  'OOS - Decontaminating': '#007fff',
  'OOS - Restocking': '#007fff',
  'OOS - Sick Personnel': '#007fff',
  'OOS - Staffing Issue': '#007fff',
  'OOS - Mechanical Issue': '#007fff',
  'OOS - Heat Break': '#007fff',
  'OOS - Other': '#007fff',
  'OOS - Admin': '#007fff',
  'OOS - No Radio Response': '#ba1d44',
  'OOS - Logged Off': '#666666',
};

/** The color of text on a unit status's color. On all others it is white. */
export const UNIT_STATUS_TEXT_COLORS: Readonly<Record<string, string>> = {
  Assigned: '#000000',
  'En Route': '#2b2b2b',
  'On Scene': '#2b2b2b',
  'Patient Contact': '#fafafa',
  'Ext Patient Care': '#fed66e',
  Transporting: '#000000',
  Arrival: '#fafafa',
  'Ext Arrival': '#fed66e',
  'Start of Shift': '#ffffff',
  'End of Shift': '#ffffff',
  Available: '#ffffff',
  'OOS - Meal Break': '#000000',
};

export const INCIDENT_STATUS_COLORS: Readonly<Record<string, string>> = {
  Pending: '#00DCE8',
  'In Progress': '#FAB515',
  Completed: '#3f3f3f',
};

export const INCIDENT_STATUS_TEXT_COLORS: Readonly<Record<string, string>> = {
  Pending: '#000000',
  'In Progress': '#000000',
  Completed: '#ffffff',
};

/** The out-of-service statuses that a unit may be put into, in the order of the pickers. */
export const OOS_REASONS = [
  'OOS - Meal Break',
  'OOS - Facilities Break',
  'OOS - Decontaminating',
  'OOS - Restocking',
  'OOS - Sick Personnel',
  'OOS - Staffing Issue',
  'OOS - Mechanical Issue',
  'OOS - Heat Break',
  'OOS - No Radio Response',
  'OOS - Admin',
  'OOS - Other',
] as const;

/** The reasons for which a unit leaves a patient behind, who then waits again. */
export const BREAKDOWNS = ['OOS - Mechanical Issue', 'OOS - No Radio Response'] as const;

/** The statuses of a unit on a call, in the order in which it goes through them. */
export const CALL_STATUSES = [
  'Assigned',
  'En Route',
  'On Scene',
  'Patient Contact',
  'Ext Patient Care',
  'Transporting',
  'Arrival',
  'Ext Arrival',
];

/** Whether a unit with this status has come as far on its call as the given one. */
export const hasReached = (status: string, stage: string) =>
  CALL_STATUSES.indexOf(status) >= CALL_STATUSES.indexOf(stage);

const IDLE_STATUSES = ['Available', 'Start of Shift', 'End of Shift'];

export const getUnitStatusColor = (status: string) => UNIT_STATUS_COLORS[status] ?? colors.greyBorder;
export const getUnitStatusTextColor = (status: string) => UNIT_STATUS_TEXT_COLORS[status] ?? colors.white;
export const getIncidentStatusColor = (status: string) => INCIDENT_STATUS_COLORS[status] ?? colors.mediumGrey;
export const getIncidentStatusTextColor = (status: string) =>
  INCIDENT_STATUS_TEXT_COLORS[status] ?? colors.white;

export const isUnitOOS = (status: string) => status.startsWith('OOS');

/** Whether the unit's tour has begun and it isn't out of service. */
export const isUnitInService = (status: string) => status !== 'Start of Shift' && !isUnitOOS(status);

/** Whether a unit is neither out of service nor waiting for work. */
export const isUnitActive = (status: string) => !isUnitOOS(status) && !IDLE_STATUSES.includes(status);

export const isTransportCapable = (unitType: string | null | undefined) =>
  /Medical Cart|Ambulance/.test(unitType ?? '');

/** Leaves out coordinates, which tell nobody where a patient is. */
export const cleanIncidentLocation = (location: string) =>
  /^Flag Down at .+$/i.test(location) ? 'Flag Down' : location;
