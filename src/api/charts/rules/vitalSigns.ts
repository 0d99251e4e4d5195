export type VitalSeverity = 'normal' | 'abnormal' | 'critical';

type Hex = `#${string}`;

export const SEVERITY_COLORS: Record<VitalSeverity, Hex> = {
  normal: '#3ECF8E',
  abnormal: '#F5A623',
  critical: '#EF4444',
};

/** Hypothermia is as bad as an abnormal value, but must not look like a fever. */
export const HYPOTHERMIC_COLOR = '#2659D2';

/** A set of vital signs as texts, as they are typed. Empty and absent are the same: no value. */
export interface VitalFormParams {
  _systolic?: string;
  _diastolic?: string;
  _heartRate?: string;
  _hrRhythm?: string;
  _hrQuality?: string;
  _respRate?: string;
  _respQuality?: string;
  _respEffort?: string;
  _spo2?: string;
  _temperature?: string;
  _bloodGlucose?: string;
  _etco2?: string;
  _notes?: string;
}

/** Four rising bounds. A value on a critical bound is critical, and one on an abnormal bound is still normal. */
export interface VitalThreshold {
  criticalLow: number;
  abnormalLow: number;
  abnormalHigh: number;
  criticalHigh: number;
}

type AgedVital = 'systolicBp' | 'diastolicBp' | 'heartRate' | 'respRate';

export interface VitalAgeGroup {
  label: string;
  /** In years. */
  minAge: number;
  /** The first age above the group. */
  maxAge: number;
  ranges: Record<AgedVital, VitalThreshold>;
}

const ADULT: VitalAgeGroup = {
  label: 'Adult (18–65 yr)',
  minAge: 18,
  maxAge: 65,
  ranges: {
    systolicBp: bounds(80, 90, 160, 180),
    diastolicBp: bounds(40, 60, 100, 120),
    heartRate: bounds(40, 60, 100, 130),
    respRate: bounds(8, 12, 20, 24),
  },
};

export const VITAL_AGE_GROUPS: readonly VitalAgeGroup[] = [
  {
    label: 'Infant (0–1 yr)',
    minAge: 0,
    maxAge: 1,
    ranges: {
      systolicBp: bounds(50, 70, 100, 120),
      diastolicBp: bounds(30, 40, 65, 80),
      heartRate: bounds(80, 100, 160, 180),
      respRate: bounds(20, 25, 50, 60),
    },
  },
  {
    label: 'Child (1–12 yr)',
    minAge: 1,
    maxAge: 12,
    ranges: {
      systolicBp: bounds(60, 80, 120, 140),
      diastolicBp: bounds(35, 50, 80, 90),
      heartRate: bounds(60, 70, 130, 160),
      respRate: bounds(12, 15, 30, 40),
    },
  },
  {
    label: 'Adolescent (12–18 yr)',
    minAge: 12,
    maxAge: 18,
    ranges: {
      systolicBp: bounds(70, 90, 140, 160),
      diastolicBp: bounds(40, 60, 90, 110),
      heartRate: bounds(50, 60, 110, 140),
      respRate: bounds(10, 12, 24, 30),
    },
  },
  ADULT,
  {
    label: 'Elderly (65+ yr)',
    minAge: 65,
    maxAge: 999,
    ranges: {
      systolicBp: bounds(80, 90, 170, 200),
      diastolicBp: bounds(40, 60, 100, 120),
      heartRate: bounds(40, 55, 100, 130),
      respRate: bounds(8, 12, 20, 24),
    },
  },
];

function bounds(
  criticalLow: number,
  abnormalLow: number,
  abnormalHigh: number,
  criticalHigh: number,
): VitalThreshold {
  return { criticalLow, abnormalLow, abnormalHigh, criticalHigh };
}

/** In years. A patient of unknown age counts as an adult. */
export type Age = number | null | undefined;

export function getAgeGroup(age: Age): VitalAgeGroup {
  if (age == null) return ADULT;
  return VITAL_AGE_GROUPS.find(({ minAge, maxAge }) => minAge <= age && age < maxAge) ?? ADULT;
}

function checkThreshold(value: number, threshold: VitalThreshold): VitalSeverity {
  if (value <= threshold.criticalLow || value >= threshold.criticalHigh) return 'critical';
  if (value < threshold.abnormalLow || value > threshold.abnormalHigh) return 'abnormal';
  return 'normal';
}

const checkBy = (vital: AgedVital) => (value: number, age?: Age) =>
  checkThreshold(value, getAgeGroup(age).ranges[vital]);

export const checkSystolicBP = checkBy('systolicBp');
export const checkDiastolicBP = checkBy('diastolicBp');
export const checkHeartRate = checkBy('heartRate');
export const checkRespRate = checkBy('respRate');

/** The worst of these severities. */
export function getOverallVitalSeverity(severities: readonly VitalSeverity[]): VitalSeverity {
  if (severities.includes('critical')) return 'critical';
  return severities.includes('abnormal') ? 'abnormal' : 'normal';
}

export interface VitalDisplay {
  color: Hex;
  label: string;
}

const { normal, abnormal, critical } = SEVERITY_COLORS;

/** The value is in percent. */
export function getSpO2Display(value: number): VitalDisplay {
  if (value < 85) return { color: critical, label: 'CRITICAL' };
  if (value < 90) return { color: abnormal, label: 'ABNORMAL' };
  return { color: normal, label: 'NORMAL' };
}

/** The value is in degrees Fahrenheit. */
export function getTempDisplay(value: number): VitalDisplay {
  if (value < 96.8) return { color: HYPOTHERMIC_COLOR, label: 'HYPOTHERMIC' };
  if (value <= 99.5) return { color: normal, label: 'NORMAL' };
  if (value <= 101.3) return { color: abnormal, label: 'ABNORMAL' };
  return { color: critical, label: 'HYPERTHERMIC' };
}

/** The value is in mg/dL. */
export function getBGLDisplay(value: number): VitalDisplay {
  if (value < 70) return { color: critical, label: 'HYPOGLYCEMIC' };
  if (value <= 120) return { color: normal, label: 'NORMAL' };
  if (value <= 200) return { color: abnormal, label: 'ELEVATED' };
  return { color: critical, label: 'HYPERGLYCEMIC' };
}

const bySeverity = (severity: VitalSeverity): VitalDisplay => ({
  color: SEVERITY_COLORS[severity],
  label: severity.toUpperCase(),
});

/** Null if the text holds no number. */
export function readVital(text: string | undefined): number | null {
  const value = parseFloat(text ?? '');
  return Number.isNaN(value) ? null : value;
}

/** How both pressures are graded together, or the only one that was taken. */
export function getBPDisplay(systolic: string = '', diastolic: string = '', age?: Age): VitalDisplay | null {
  const [high, low] = [readVital(systolic), readVital(diastolic)];
  const grades: VitalSeverity[] = [];
  if (high !== null) grades.push(checkSystolicBP(high, age));
  if (low !== null) grades.push(checkDiastolicBP(low, age));
  return grades.length > 0 ? bySeverity(getOverallVitalSeverity(grades)) : null;
}

const DISPLAYS: Record<string, [keyof VitalFormParams, (value: number, age?: Age) => VitalDisplay]> = {
  hr: ['_heartRate', (value, age) => bySeverity(checkHeartRate(value, age))],
  resp: ['_respRate', (value, age) => bySeverity(checkRespRate(value, age))],
  spo2: ['_spo2', getSpO2Display],
  temp: ['_temperature', getTempDisplay],
  bgl: ['_bloodGlucose', getBGLDisplay],
};

/** How the value of a tile is graded; null where there is none, or nothing to grade it by. */
export function getTileDisplay(tile: string, texts: VitalFormParams, age?: Age): VitalDisplay | null {
  if (tile === 'bp') return getBPDisplay(texts._systolic, texts._diastolic, age);
  const [field, display] = DISPLAYS[tile] ?? [];
  const value = field ? readVital(texts[field]) : null;
  return value !== null && display ? display(value, age) : null;
}

export function getTileColor(tile: string, texts: VitalFormParams, age?: Age): Hex | null {
  return getTileDisplay(tile, texts, age)?.color ?? null;
}

/** The tiles in the order in which their grades are weighed. */
const GRADED_TILES = ['bp', 'hr', 'resp', 'spo2', 'temp', 'bgl'];
/** The tiles whose grades have names such as "HYPOTHERMIC". The first one of the worst color names the whole set. */
const NAMED_TILES = ['spo2', 'temp', 'bgl'];

/** How a whole set is graded: by its worst value. Null when nothing in it can be graded. */
export function getSetDisplay(texts: VitalFormParams, age?: Age): VitalDisplay | null {
  let color: Hex | null = null;
  for (const tile of GRADED_TILES) {
    const next = getTileColor(tile, texts, age);
    if (next === critical) {
      color = next;
      break;
    }
    if (next && (next !== normal || !color)) color = next;
  }
  if (!color || color === normal) return color && bySeverity('normal');
  const named = NAMED_TILES.map((tile) => getTileDisplay(tile, texts, age)).find(
    (display) => display?.color === color,
  );
  return named ?? { color, label: color === critical ? 'CRITICAL' : 'ABNORMAL' };
}

/** The lowest and the highest value that a living or dying patient can have. */
const POSSIBLE: [field: keyof VitalFormParams, name: string, least: number, most: number][] = [
  ['_systolic', 'Systolic', 0, 320],
  ['_diastolic', 'Diastolic', 0, 220],
  ['_heartRate', 'Heart rate', 0, 350],
  ['_respRate', 'Respirations', 0, 120],
  ['_spo2', 'SpO₂', 0, 100],
  ['_temperature', 'Temperature', 50, 115],
  ['_bloodGlucose', 'Blood glucose', 1, 2500],
  ['_etco2', 'ETCO₂', 0, 200],
];

/** Values that no patient has, as "Systolic 925": somebody has mistyped them. */
export function impossibleValues(texts: VitalFormParams): string[] {
  const found = POSSIBLE.flatMap(([field, name, least, most]) => {
    const value = readVital(texts[field]);
    return value === null || (value >= least && value <= most) ? [] : `${name} ${texts[field]}`;
  });
  const [high, low] = [readVital(texts._systolic), readVital(texts._diastolic)];
  const isTurnedRound = high !== null && low !== null && low > high;
  return isTurnedRound ? [...found, `Blood pressure ${high}/${low}`] : found;
}
