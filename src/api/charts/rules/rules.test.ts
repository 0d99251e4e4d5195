/*
 * Holds the rules on guardians, ages, birth dates, allergies and dispositions to tables of inputs
 * and expected results. The guardian tables lay each case over a plain base, so that a row names
 * just what matters to it. Seen consents go through a store that is written and then read back,
 * while the other tests compare what a call returns. The last test leads a row through its mapping
 * to a chart, and then a patch through to the chart as shown.
 */
import { mapRowToNativeChart, type ChartRow } from '../chart';

import { readAllergies, storeAllergies } from './allergies';
import { calcAgeFromDob, formatDobLong, formatDobUS, isMinor, typedAge } from './birthDates';
import { patchedChart, withDeceased } from './chartPatch';
import { displayDisposition, dispositionKeyForValue } from './dispositions';
import { evaluateGuardianRequirement, type GuardianRequirementInput } from './guardianRequirement';
import {
  deriveGuardianAuthState,
  loadSeenGuardianApprovals,
  markGuardianApprovalSeen,
  type GuardianAnswer,
} from './guardianState';

describe('whether a minor needs a guardian', () => {
  // A minor of whom nothing else is known, which by itself gives no reason. `isAlert: null` means
  // that nobody has asked, and only `false` counts against the patient.
  const MINOR: GuardianRequirementInput = {
    minor: true,
    isAlert: null,
    chiefComplaint: null,
    treatments: [],
  };
  const given = (...types: string[]) => types.map((treatmentType) => ({ treatmentType }));

  // The expected texts are the reasons in their order, and an empty list also means that no
  // guardian is required. With `isFastTrack`, the complaint "Nausea" gives no reason, but a
  // patient who isn't alert still does. Short words must stand alone: the "od" in "Bloody" and the
  // "sob" in "sobbing" give nothing, whereas "SOB, possible OD" gives two reasons. A category from
  // the check that the complaint "Drunk" already gave isn't listed again.
  it.each<[string, Partial<GuardianRequirementInput>, string[]]>([
    ['an adult, whatever is done', { minor: false, isAlert: false, treatments: given('cpr') }, []],
    [
      'minor first aid',
      { isFastTrack: true, isAlert: true, chiefComplaint: 'Nausea', treatments: given('other') },
      [],
    ],
    ['fainting after minor first aid', { isFastTrack: true, isAlert: false }, ['Patient not alert']],
    ['nobody has asked whether they are alert', { chiefComplaint: 'Ankle sprain' }, []],
    ['not alert', { isAlert: false }, ['Patient not alert']],
    [
      'each kind of treatment once',
      { treatments: given('medication', 'oxygen', 'ice_pack', 'medication') },
      ['Medication administered', 'Oxygen administered'],
    ],
    ['short words only by themselves', { chiefComplaint: 'Bloody nose, sobbing, hamstring' }, []],
    ['a short word', { chiefComplaint: 'SOB, possible OD' }, ['Asthma exacerbation', 'Intoxication']],
    ['a stem inside a word', { chiefComplaint: 'Wheezing' }, ['Asthma exacerbation']],
    [
      'breath and fainting',
      { chiefComplaint: 'Shortness of breath, fainting' },
      ['Asthma exacerbation', 'Unconscious'],
    ],
    ['"passing out"', { chiefComplaint: 'Keeps passing out' }, ['Unconscious']],
    ['"nauseous"', { chiefComplaint: 'Feels nauseous' }, ['Nausea/vomiting']],
    ['"threw up"', { chiefComplaint: 'Threw up twice' }, ['Nausea/vomiting']],
    ['call types', { chiefComplaint: 'ALTMEN, DIFFBR' }, ['Altered mental status', 'Asthma exacerbation']],
    [
      'what the check found besides',
      { chiefComplaint: 'Drunk', aiComplaintCategories: ['Intoxication', 'Head injury', 'Head injury'] },
      ['Intoxication', 'Head injury'],
    ],
  ])('%s', (_case, chart, expected) => {
    const { required, reasons } = evaluateGuardianRequirement({ ...MINOR, ...chart });
    // Reasons from a complaint carry this prefix, and the others pass through unchanged, so one
    // column of short texts serves both.
    expect(reasons.map(({ detail }) => detail.replace('Chief complaint: ', ''))).toEqual(expected);
    expect(required).toBe(expected.length > 0);
  });
});

describe('what a chart tells of the guardian', () => {
  const HOUR_MS = 3_600_000;
  // By default the link still has an hour to run. `more` is spread last, so that `lapsed` can
  // replace that expiry.
  const answer = (status: GuardianAnswer['status'], more: Partial<GuardianAnswer> = {}): GuardianAnswer => ({
    status,
    tokenExpiresAt: new Date(Date.now() + HOUR_MS).toISOString(),
    authorizeTreatment: null,
    authorizeTransport: null,
    ...more,
  });
  const declined = { authorizeTreatment: false, authorizeTransport: true };
  const lapsed = { tokenExpiresAt: new Date(Date.now() - HOUR_MS).toISOString() };

  // Two undefined values stand for a chart that shows no guardian state. An expired link matters
  // while the answer is pending, but a completed consent stays "Guardian Authorized" after it. An
  // earlier refusal outweighs both a lapsed link and a waiver. In the last row
  // `authorizeTreatment` is still null, which counts as declined just as `false` does.
  it.each<[boolean, GuardianAnswer | null, string | undefined, string | undefined]>([
    [true, null, 'Guardian Auth Needed', 'required'],
    [false, null, undefined, undefined],
    [false, answer('pending'), undefined, undefined],
    [true, answer('pending'), 'Awaiting Guardian', 'pending'],
    [true, answer('pending', lapsed), 'Guardian Link Expired', 'problem'],
    [true, answer('sms_failed'), 'Guardian SMS Failed', 'problem'],
    [true, answer('withdrawn'), 'Guardian Auth Needed', 'required'],
    [false, answer('waived'), 'Guardian Auth Overridden', 'done'],
    [true, answer('waived', { earlier: declined }), 'Guardian Declined, Overridden', 'problem'],
    [true, answer('pending', { ...lapsed, earlier: declined }), 'Guardian Declined Treatment', 'problem'],
    [false, answer('completed', { ...lapsed, authorizeTreatment: true }), 'Guardian Authorized', 'done'],
    // A guardian's "no" is an answer, but no consent.
    [true, answer('completed', { authorizeTransport: true }), 'Guardian Declined Treatment', 'problem'],
  ])('required: %s, %j: %s', (isRequired, latest, cardLabel, tone) => {
    const state = deriveGuardianAuthState(isRequired, latest);
    expect(state?.cardLabel).toBe(cardLabel);
    expect(state?.tone).toBe(tone);
  });

  it('remembers the last 500 consents that were read', async () => {
    // The 501 calls start without waiting for each other, so this also fails if overlapping writes
    // lose entries. One more than the limit pushes out exactly the oldest, chart0.
    await Promise.all(Array.from({ length: 501 }, (_, n) => markGuardianApprovalSeen(`chart${n}`, null)));
    const seen = await loadSeenGuardianApprovals();
    expect(seen.size).toBe(500);
    expect(seen.has('chart0:done')).toBe(false);
    expect(seen.has('chart500:done')).toBe(true);
  });
});

it('counts ages in calendar years', () => {
  // Months count from 0, so this is 5 March 2026: somebody born on 5 March 2008 turns 18 that day,
  // and somebody born a day later is still 17.
  const birthday = new Date(2026, 2, 5);
  expect(calcAgeFromDob('2008-03-05', birthday)).toBe(18);
  expect(calcAgeFromDob('2008-03-06', birthday)).toBe(17);
  expect(calcAgeFromDob('', birthday)).toBeNull();
  // An age of 0 is a known age and must not be taken for a missing one. Below, a date of birth
  // outweighs a typed age of 12, and a patient without either isn't held to be a minor.
  expect(isMinor({ dob: null, age: 0 })).toBe(true);
  expect(isMinor({ dob: '1980-01-01T00:00:00Z', age: 12 })).toBe(false);
  expect(isMinor({})).toBe(false);
});

// The dot that is kept marks the end of the first number. Without it, "2-3" typed key by key would
// lose its dash and then grow into 23.
it.each([
  ['2-3', '2.'],
  ['8 or 9', '8.'],
  ['~12', '12'],
  ['1.5', '1.'],
  [',5', '0.'],
  ['?', ''],
])('counts only the first number of the age %s, typed at once or key by key', (typed, shown) => {
  expect(typedAge(typed)).toBe(shown);
  // Each key is added to what the field already shows, so the function has to accept its own
  // output.
  expect([...typed].reduce((field, key) => typedAge(field + key), '')).toBe(shown);
});

it('writes dates of birth for people', () => {
  expect(formatDobUS('2009-03-05')).toBe('03/05/2009');
  expect(formatDobUS('03/05/2009')).toBe('03/05/2009');
  // Midnight UTC is still 4 March in zones west of it, so the day must come from the text and not
  // from local time.
  expect(formatDobLong('2009-03-05T00:00:00Z')).toBe('Mar 5, 2009');
  expect(formatDobLong('2009-13-05')).toBe('');
});

// A bare "yes" has its own stored wording, which must read back as an empty list and not as an
// allergy of that name.
it.each([
  [null, null, ''],
  [' nkda ', 'none', ''],
  ['Unknown', 'unknown', ''],
  ['Yes (not specified)', 'yes', ''],
  ['Penicillin', 'yes', 'Penicillin'],
] as const)('reads the allergies %j, and stores them so that they read the same', (stored, answer, list) => {
  expect(readAllergies(stored)).toEqual({ answer, list });
  // What has to survive is the meaning, not the spelling: " nkda " need not be stored again in
  // that form.
  expect(readAllergies(storeAllergies(answer, list))).toEqual({ answer, list });
});

it('names how the care ended', () => {
  expect(displayDisposition('Refused Hospitalization')).toBe('Treated but Declined Hospitalization');
  // A value without a label of its own is shown as it stands.
  expect(displayDisposition('Left with friends')).toBe('Left with friends');
  expect(displayDisposition(null)).toBe('');
  expect(dispositionKeyForValue('Treated & Released')).toBe('FAST_TRACK');
});

it('shows a chart as it was written', () => {
  const chart = mapRowToNativeChart({
    id: 'c',
    chief_complaint: 'Headache',
    patient_type: 'guest',
  } as ChartRow);
  // Patches use column names and may hold text or null, while the chart below has the number 34
  // and an empty complaint.
  const patch = withDeceased({ disposition: 'Patient Deceased', patient_age: '34', chief_complaint: null });
  expect(patchedChart(chart, patch)).toEqual({
    ...chart,
    disposition: 'Patient Deceased',
    patientDeceased: true,
    patientAge: 34,
    chiefComplaint: '',
  });
  // Clearing the disposition also clears the mark of death, unless the patch sets that mark
  // itself, as in the next line.
  expect(withDeceased({ disposition: null }).patient_deceased).toBe(false);
  expect(withDeceased({ disposition: null, patient_deceased: true }).patient_deceased).toBe(true);
});
