/*
 * Checks how vital signs are graded, from single numbers up to a whole set. The first tables probe
 * both sides of each bound, where an off-by-one would show. The later ones pass texts as a form
 * holds them, and expect the worst value to decide the colour and label.
 */
import {
  checkDiastolicBP,
  checkHeartRate,
  checkRespRate,
  checkSystolicBP,
  getAgeGroup,
  getBGLDisplay,
  getSetDisplay,
  getSpO2Display,
  getTempDisplay,
  getTileColor,
} from './vitalSigns';

const [GREEN, AMBER, RED, BLUE] = ['#3ECF8E', '#F5A623', '#EF4444', '#2659D2'];

// A bound belongs to the worse grade: a systolic pressure of 80 is critical, 81 to 89 abnormal,
// and 90 normal. A pulse of 0 is critical, not missing.
test.each([
  [checkSystolicBP, { critical: [80, 180], abnormal: [81, 89, 161, 179], normal: [90, 160] }],
  [checkDiastolicBP, { critical: [40, 120], abnormal: [41, 59, 101, 119], normal: [60, 100] }],
  [checkHeartRate, { critical: [0, 40, 130], abnormal: [41, 101], normal: [60, 100] }],
  [checkRespRate, { critical: [8, 24], abnormal: [9, 21], normal: [12, 20] }],
])('an adult’s values are graded up to their bounds', (check, grades) => {
  for (const [grade, values] of Object.entries(grades)) {
    // The arrow passes the value alone. A bare `values.map(check)` would also hand over the index,
    // which would be read as an age.
    expect(values.map((value) => check(value))).toEqual(values.map(() => grade));
  }
});

// Age 0 is an infant, while a missing or impossible age falls back to the adult bounds.
test.each([
  [0, 'Infant', 'normal'],
  [1, 'Child', 'abnormal'],
  [12, 'Adolescent', 'critical'],
  [18, 'Adult', 'critical'],
  [65, 'Elderly', 'critical'],
  [null, 'Adult', 'critical'],
  [-1, 'Adult', 'critical'],
  [999, 'Adult', 'critical'],
])('at %p somebody counts as %s, whose pulse of 150 is %s', (age, group, grade) => {
  expect(getAgeGroup(age).label).toContain(group);
  expect(checkHeartRate(150, age)).toBe(grade);
});

test.each([
  [getSpO2Display, { CRITICAL: [84], ABNORMAL: [85, 89], NORMAL: [90] }],
  [
    getTempDisplay,
    { HYPOTHERMIC: [96.7], NORMAL: [96.8, 99.5], ABNORMAL: [99.6, 101.3], HYPERTHERMIC: [101.4] },
  ],
  [getBGLDisplay, { HYPOGLYCEMIC: [69], NORMAL: [70, 120], ELEVATED: [121, 200], HYPERGLYCEMIC: [201] }],
])('bands reach up to their bounds', (display, bands) => {
  for (const [label, values] of Object.entries(bands)) {
    expect(values.map((value) => display(value).label)).toEqual(values.map(() => label));
  }
});

// A systolic 170 is only abnormal, but a diastolic 125 is past 120 and turns the tile red.
test.each([
  ['the worse pressure counts', 'bp', { _systolic: '170', _diastolic: '125' }, RED],
  ['one pressure is enough', 'bp', { _diastolic: '130' }, RED],
  ['nought is a value', 'hr', { _heartRate: '0' }, RED],
  ['an emptied value is none', 'hr', { _heartRate: '' }, null],
  ['there is no rule for it', 'etco2', { _etco2: '12' }, null],
])('of a tile, %s', (_why, tile, texts, color) => expect(getTileColor(tile, texts)).toBe(color));

// A temperature of 96 ranks below critical, so it names the set only when nothing critical or
// later in the order is off.
test.each([
  ['critical before all', { _heartRate: '130', _spo2: '88' }, { color: RED, label: 'CRITICAL' }],
  ['cold', { _systolic: '170', _temperature: '96' }, { color: BLUE, label: 'HYPOTHERMIC' }],
  [
    'the last of what is only abnormal',
    { _systolic: '170', _temperature: '96', _bloodGlucose: '150' },
    { color: AMBER, label: 'ELEVATED' },
  ],
  ['well', { _systolic: '120', _heartRate: '80' }, { color: GREEN, label: 'NORMAL' }],
  ['not graded', { _etco2: '35' }, null],
])('a set is named by its worst value: %s', (_why, texts, display) =>
  expect(getSetDisplay(texts)).toEqual(display),
);
