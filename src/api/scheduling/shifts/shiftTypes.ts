/** What shifts are staffed with, in the order in which pickers show it. Each is both label and stored value. */
export const SHIFT_TYPES = [
  'Lead',
  'Physician',
  'RN',
  'Paramedic',
  'EMT',
  'Scribe',
  'Operations',
  'Logistics',
  'Lifeguard',
  'RIDARU',
] as const;

export type ShiftType = (typeof SHIFT_TYPES)[number];

/** How pickers show each type. */
export const SHIFT_TYPE_ROWS = {
  Lead: { icon: 'star-outline', subtitle: 'Field lead or medical director' },
  Physician: { icon: 'pulse-outline', subtitle: 'MD / DO on-site coverage' },
  RN: { icon: 'heart-outline', subtitle: 'Registered nurse' },
  Paramedic: { icon: 'medkit-outline', subtitle: 'Paramedic / AEMT' },
  EMT: { icon: 'car-outline', subtitle: 'Emergency medical technician' },
  Scribe: { icon: 'create-outline', subtitle: 'Documentation support' },
  Operations: { icon: 'settings-outline', subtitle: 'Event operations staff' },
  Logistics: { icon: 'cube-outline', subtitle: 'Supply and logistics' },
  Lifeguard: { icon: 'water-outline', subtitle: 'Aquatic safety' },
  RIDARU: { icon: 'radio-outline', subtitle: 'Medical communications' },
} as const satisfies Record<ShiftType, { icon: string; subtitle: string }>;
