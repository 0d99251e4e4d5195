/*
 * Holds what the form and the keypad need to know of each vital sign: names, units, colour scales,
 * choices, and which text of the form belongs to which parameter of the route. That last mapping,
 * fields, is used in both directions: paramsOf turns the form's texts into route parameters, and
 * textsFrom turns parameters back into texts. A value that is in none of a tile's fields gets lost
 * on that way. The functions at the end make the short texts for display.
 */
import type { ComponentType, ReactElement } from 'react';

import { HYPOTHERMIC_COLOR, SEVERITY_COLORS, type VitalFormParams } from '@/api/charts/rules/vitalSigns';
import { Icon } from '@/components/basics/Icon';
import { colors } from '@/theme/tokens';

import type { Scale } from './pads/SeverityBar';
import type { PadRoutes } from './routes';
import {
  AirIcon,
  BloodDropIcon,
  BloodPressureIcon,
  CapnogramIcon,
  HeartPulseIcon,
  LungsIcon,
  ThermometerIcon,
} from './vitalIcons';

export type VitalField = keyof VitalFormParams;

/**
 * A group of words to choose from beside the number. In the table below, each choice's field is
 * also among the fields of its tile, which is what lets paramsOf and textsFrom carry the chosen
 * word.
 */
interface Choice {
  label: string;
  field: VitalField;
  options: readonly string[];
  /**
   * Shorter names in the same order as options: 'Brady' has the place of 'Bradycardic'. A change
   * to one list needs the same change in the other.
   */
  displayLabels?: readonly string[];
}

/**
 * The type parameter ties fields to the route: each parameter but chartId and age needs a form
 * field, so a new parameter on a route is a type error here until it is mapped.
 */
interface TileOf<Route extends keyof PadRoutes> {
  key: string;
  label: string;
  /** The abbreviation that crews use. */
  short: string;
  icon: ComponentType<{ size: number }>;
  /** Opens the pad at this vital sign. */
  route: Route;
  /** The form's fields by the route's parameters. The keys change the first one. */
  fields: Record<Exclude<keyof PadRoutes[Route], 'chartId' | 'age'>, VitalField>;
  /**
   * Gives '' when nothing was measured, never undefined.
   */
  getValue: (texts: VitalFormParams) => string;
  /** What was chosen besides the number. */
  getDetails?: (texts: VitalFormParams) => string;
  /** The title on the pad. */
  title: string;
  unit: string;
  /** The unit stands beside the value in place of below it. */
  isUnitBeside?: boolean;
  /** Stands before the value. */
  mark?: ReactElement;
  /** The header names the patient's age group. */
  isGradedByAge?: boolean;
  /** The value may have a decimal. */
  decimal?: boolean;
  /**
   * In the scales below, the flex of a zone is its width in the unit of the vital sign, and the
   * zones add up to max - min. For SpO₂ that is 15 + 5 + 10 = 30 = 100 - 70. The labels are the
   * borders between zones: 70, 70 + 15 = 85, 85 + 5 = 90, 100. To move a border, change both
   * neighbouring zones and the label.
   */
  scale?: Scale;
  choices?: readonly Choice[];
}

/**
 * A union with one member for each route, not one type with any route, so that the keys of fields
 * are checked against the very route that the tile names.
 */
export type VitalTile = { [Route in keyof PadRoutes]: TileOf<Route> }[keyof PadRoutes];

/**
 * The scales take their colours from the same table as the severities, so a colour changed there
 * changes in both.
 */
const { critical, abnormal, normal } = SEVERITY_COLORS;

/** The vital signs, in the order in which they are measured. */
export const VITAL_TILES: readonly VitalTile[] = [
  {
    key: 'bp',
    label: 'Blood Pressure',
    short: 'BP',
    icon: BloodPressureIcon,
    route: 'BPInput',
    fields: { systolic: '_systolic', diastolic: '_diastolic' },
    // The one tile with two numbers. Both go into one text, so a missing upper number still shows
    // its place: '' and '80' give "—/80".
    getValue: ({ _systolic, _diastolic }) => pressureText(_systolic, _diastolic),
    title: 'Blood Pressure',
    unit: 'mmHg',
    isGradedByAge: true,
  },
  {
    key: 'hr',
    label: 'Heart Rate',
    short: 'HR',
    icon: HeartPulseIcon,
    route: 'HRInput',
    fields: { value: '_heartRate', rhythm: '_hrRhythm', quality: '_hrQuality' },
    getValue: ({ _heartRate }) => _heartRate ?? '',
    // Either word may be missing: 'Irregular' without a quality gives just "Irregular".
    getDetails: ({ _hrRhythm, _hrQuality }) => inWords(_hrRhythm, _hrQuality),
    title: 'Heart Rate',
    unit: 'bpm',
    isGradedByAge: true,
    mark: <Icon name="heart" size={32} color={colors.hvRed} />,
    choices: [
      {
        label: 'Rhythm',
        field: '_hrRhythm',
        options: ['Regular', 'Irregular', 'Bradycardic', 'Tachycardic'],
        displayLabels: ['Regular', 'Irregular', 'Brady', 'Tachy'],
      },
      { label: 'Quality', field: '_hrQuality', options: ['Strong', 'Weak', 'Thready'] },
    ],
  },
  {
    key: 'resp',
    label: 'Respirations',
    short: 'RR',
    icon: LungsIcon,
    route: 'RespInput',
    fields: { value: '_respRate', quality: '_respQuality', effort: '_respEffort' },
    getValue: ({ _respRate }) => _respRate ?? '',
    // Quality and effort both offer 'Normal', so plain inWords would show "Normal · Normal" here.
    getDetails: ({ _respQuality, _respEffort }) => breathingInWords(_respQuality, _respEffort),
    title: 'Respirations',
    unit: '/min',
    isGradedByAge: true,
    choices: [
      { label: 'Quality', field: '_respQuality', options: ['Normal', 'Labored', 'Shallow', 'Absent'] },
      { label: 'Effort', field: '_respEffort', options: ['Normal', 'Increased', 'Decreased'] },
    ],
  },
  {
    key: 'spo2',
    label: 'SpO₂',
    short: 'SpO₂',
    icon: AirIcon,
    route: 'SpO2Input',
    fields: { value: '_spo2' },
    getValue: ({ _spo2 }) => _spo2 ?? '',
    title: 'Oxygen Saturation',
    unit: '%',
    isUnitBeside: true,
    scale: {
      min: 70,
      max: 100,
      zones: [
        { flex: 15, color: critical },
        { flex: 5, color: abnormal },
        { flex: 10, color: normal },
      ],
      labels: ['70', '85', '90', '100'],
    },
  },
  {
    key: 'temp',
    label: 'Temperature',
    short: 'Temp',
    icon: ThermometerIcon,
    route: 'TempInput',
    fields: { value: '_temperature' },
    getValue: ({ _temperature }) => _temperature ?? '',
    title: 'Temperature',
    unit: '°F',
    isUnitBeside: true,
    decimal: true,
    scale: {
      min: 95,
      max: 110,
      zones: [
        { flex: 1.8, color: HYPOTHERMIC_COLOR },
        { flex: 2.7, color: normal },
        { flex: 1.8, color: abnormal },
        { flex: 8.7, color: critical },
      ],
      labels: ['95°', '96.8°', '99.5°', '101.3°', '110°'],
      snapToInt: false,
    },
  },
  {
    key: 'bgl',
    label: 'Blood Glucose',
    short: 'BGL',
    icon: BloodDropIcon,
    route: 'BGLInput',
    fields: { value: '_bloodGlucose' },
    getValue: ({ _bloodGlucose }) => _bloodGlucose ?? '',
    title: 'Blood Glucose',
    unit: 'mg/dL',
    mark: <BloodDropIcon size={34} />,
    scale: {
      min: 20,
      max: 600,
      zones: [
        { flex: 50, color: critical },
        { flex: 50, color: normal },
        { flex: 80, color: abnormal },
        { flex: 400, color: critical },
      ],
      labels: ['20', '70', '120', '200', '600'],
      loHi: true,
    },
  },
  {
    key: 'etco2',
    label: 'ETCO₂',
    short: 'ETCO₂',
    icon: CapnogramIcon,
    route: 'ETCO2Input',
    fields: { value: '_etco2' },
    getValue: ({ _etco2 }) => _etco2 ?? '',
    title: 'End-Tidal CO₂',
    unit: 'mmHg',
  },
];

/** The values of a vital sign as its route's parameters. */
export const paramsOf = ({ fields }: VitalTile, texts: VitalFormParams) =>
  Object.fromEntries(Object.entries(fields).map(([param, field]) => [param, texts[field]]));

/** The values that a route's parameters hold. */
export const textsFrom = ({ fields }: VitalTile, params: { [param: string]: unknown }): VitalFormParams =>
  Object.fromEntries(Object.entries(fields).map(([param, field]) => [field, params[param]]));

/** "120/80", "120", and "—/80" when only the lower one is known. */
export function pressureText(systolic = '', diastolic = ''): string {
  // Without the lower number there is no slash, so "120" stays "120" while the second number isn't
  // typed yet. With neither, the result is ''.
  if (!diastolic) return systolic;
  return `${systolic || '—'}/${diastolic}`;
}

/** Such as "Irregular · Weak". */
export function inWords(...choices: (string | null | undefined)[]): string {
  // Empty choices are dropped before joining, so the dot stands only between two words.
  return choices.filter(Boolean).join(' · ');
}

/** If quality and effort have the same name, such as "Normal", it shows only once. */
export function breathingInWords(quality?: string | null, effort?: string | null): string {
  // Only the effort gets its name added, since "Shallow · Decreased" wouldn't tell what is
  // decreased. With 'Shallow' and 'Decreased' the result is "Shallow · Decreased effort"; with
  // 'Normal' twice, the second becomes '' and inWords drops it.
  return inWords(quality, effort && (quality === effort ? '' : `${effort} effort`));
}
