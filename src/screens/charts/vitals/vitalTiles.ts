/*
 * Describes each vital sign as a tile: its names, its icon, the route of its keypad, and functions
 * that read the form's texts. The texts flow two ways from here, into the short text that a tile
 * shows and into the parameters with which its pad opens. The functions keep no state, so they can
 * be called at any time with any set of texts. The small text helpers at the end join values and
 * leave out what is missing.
 */
import type { ComponentType } from 'react';

import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';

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

/**
 * The parameters that come from the vital sign itself. Since chartId, age and isNext are taken out
 * of the type, getRouteParams doesn't have to supply them.
 */
type PadParams<Route extends keyof PadRoutes> = Omit<PadRoutes[Route], 'chartId' | 'age' | 'isNext'>;

interface TileOf<Route extends keyof PadRoutes> {
  key: string;
  label: string;
  /** The abbreviation that crews use. */
  short: string;
  icon: ComponentType<{ size: number }>;
  /** The screen with its keypad. */
  route: Route;
  /**
   * An empty string means that nothing was measured.
   */
  getValue: (texts: VitalFormParams) => string;
  /** What was chosen besides the number. */
  getDetails?: (texts: VitalFormParams) => string;
  getRouteParams: (texts: VitalFormParams) => PadParams<Route>;
}

/**
 * Builds one tile type for each route and joins them into a union. So route and getRouteParams
 * have to fit together: a tile for 'BPInput' can't return the parameters of 'HRInput', which
 * TileOf<keyof PadRoutes> would let through.
 */
export type VitalTile = { [Route in keyof PadRoutes]: TileOf<Route> }[keyof PadRoutes];

/** The vital signs, in the order in which they are measured. */
export const VITAL_TILES: readonly VitalTile[] = [
  {
    key: 'bp',
    label: 'Blood Pressure',
    short: 'BP',
    icon: BloodPressureIcon,
    route: 'BPInput',
    getValue: ({ _systolic, _diastolic }) => pressureText(_systolic, _diastolic),
    getRouteParams: ({ _systolic, _diastolic }) => ({ systolic: _systolic, diastolic: _diastolic }),
  },
  {
    key: 'hr',
    label: 'Heart Rate',
    short: 'HR',
    icon: HeartPulseIcon,
    route: 'HRInput',
    getValue: ({ _heartRate }) => _heartRate ?? '',
    getDetails: ({ _hrRhythm, _hrQuality }) => inWords(_hrRhythm, _hrQuality),
    getRouteParams: (texts) => ({
      value: texts._heartRate,
      rhythm: texts._hrRhythm,
      quality: texts._hrQuality,
    }),
  },
  {
    key: 'resp',
    label: 'Respirations',
    short: 'RR',
    icon: LungsIcon,
    route: 'RespInput',
    getValue: ({ _respRate }) => _respRate ?? '',
    getDetails: ({ _respQuality, _respEffort }) => breathingInWords(_respQuality, _respEffort),
    getRouteParams: (texts) => ({
      value: texts._respRate,
      quality: texts._respQuality,
      effort: texts._respEffort,
    }),
  },
  {
    key: 'spo2',
    label: 'SpO₂',
    short: 'SpO₂',
    icon: AirIcon,
    route: 'SpO2Input',
    getValue: ({ _spo2 }) => _spo2 ?? '',
    getRouteParams: ({ _spo2 }) => ({ value: _spo2 }),
  },
  {
    key: 'temp',
    label: 'Temperature',
    short: 'Temp',
    icon: ThermometerIcon,
    route: 'TempInput',
    getValue: ({ _temperature }) => _temperature ?? '',
    getRouteParams: ({ _temperature }) => ({ value: _temperature }),
  },
  {
    key: 'bgl',
    label: 'Blood Glucose',
    short: 'BGL',
    icon: BloodDropIcon,
    route: 'BGLInput',
    getValue: ({ _bloodGlucose }) => _bloodGlucose ?? '',
    getRouteParams: ({ _bloodGlucose }) => ({ value: _bloodGlucose }),
  },
  {
    key: 'etco2',
    label: 'ETCO₂',
    short: 'ETCO₂',
    icon: CapnogramIcon,
    route: 'ETCO2Input',
    getValue: ({ _etco2 }) => _etco2 ?? '',
    getRouteParams: ({ _etco2 }) => ({ value: _etco2 }),
  },
];

/** "120/80", "120", and "—/80" when only the lower one is known. */
export function pressureText(systolic = '', diastolic = ''): string {
  // The defaults turn undefined into '', so with neither number known the result is '', as for the
  // other tiles without a value.
  if (!diastolic) return systolic;
  return `${systolic || '—'}/${diastolic}`;
}

/** Such as "Irregular · Weak". */
export function inWords(...choices: (string | null | undefined)[]): string {
  // Boolean drops null, undefined and '', so that no separator stands alone: (null, 'Weak') gives
  // "Weak", and no choice at all gives ''.
  return choices.filter(Boolean).join(' · ');
}

/** If quality and effort have the same name, such as "Normal", it shows only once. */
export function breathingInWords(quality?: string | null, effort?: string | null): string {
  // 'Labored' and 'Increased' give "Labored · Increased effort". A missing effort stops at the &&
  // and is then dropped by inWords, so the word "effort" never stands without a value.
  return inWords(quality, effort && (quality === effort ? '' : `${effort} effort`));
}
