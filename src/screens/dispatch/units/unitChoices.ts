import { CALL_STATUSES } from '@/api/dispatch/vocabulary';

/** The types that the legacy service knows. The dispatch board offers others for its own units. */
export const UNIT_TYPES = [
  'Medical Cart - BLS',
  'Medical Cart - ALS',
  'Field Squad - BLS',
  'Tent Squad - BLS',
  'Medical Bike Unit',
  'Ambulance - BLS',
  'Ambulance - ALS',
  'Logistics Unit',
  'Operations',
  'Administrative',
  'Lifeguard',
  'Ambassador',
  'Supervisor',
  'Command',
];

export const ASSET_TYPES = ['Golf Cart', 'On Foot', 'Gator/UTV', 'Ambulance', 'SUV', 'Bicycle'];

export const STATUSES = [
  'Available',
  'Start of Shift',
  ...CALL_STATUSES,
  'OOS - Meal Break',
  'OOS - Facilities Break',
  'OOS - Heat Break',
  'OOS - Restocking',
  'OOS - Mechanical Issue',
  'OOS - Sick Personnel',
  'OOS - Staffing Issue',
  'OOS - Decontaminating',
  'OOS - Admin',
  'OOS - Other',
  'OOS - No Radio Response',
  'OOS - Logged Off',
];
