/*
 * Checks what remains of a correction once the server's present record is known. Fields that may
 * still go out end up in `left`, and those that a colleague changed first are told in `overtaken`
 * with both values. The table passes finished steps straight in, while the last test builds its
 * steps with withStep, since the values that count as seen before come from there.
 */
import { withStep, type Step } from './unsentEntry';
import { withoutOvertaken } from './withoutOvertaken';

const MORPHINE = { medName: 'Morphine', medDose: '4', medDoseUnit: 'mg' };
const IBUPROFEN = { otcName: 'Ibuprofen', otcDose: '2 tablets' };
/**
 * Id and name change together, yet a conflict over them is told as one line, with the names.
 */
const MAYA = { performedBy: 'maya', performerName: 'Maya' };
const OWEN = { performedBy: 'owen', performerName: 'Owen' };
const GRACE = { performedBy: 'grace', performerName: 'Grace' };
const at = (time: string) => ({ performedAt: `2026-06-06T${time}Z` });

// `was` is the record as the writer saw it and `now` as the server has it. With a dose of 4 seen,
// 2 wanted and 5 found, the 5 stays and is told. A dose still at 4 is overtaken too if the
// medicine's name has changed, since 2 was meant for the other one.
test.each<[name: string, was: object, fields: object, now: object, left: object, overtaken: string[]]>([
  ['nobody else has changed it', MORPHINE, { medDose: '2' }, MORPHINE, { medDose: '2' }, []],
  ['it has arrived before', MORPHINE, { medDose: '2' }, { ...MORPHINE, medDose: '2' }, {}, []],
  [
    'a colleague has corrected the same',
    { ...MORPHINE, notes: null },
    { medDose: '2', notes: 'Slowly' },
    { ...MORPHINE, medDose: '5', notes: null },
    { notes: 'Slowly' },
    ['med dose: 5 (yours: 2)'],
  ],
  [
    'it is the dose of another medicine by now',
    MORPHINE,
    { medDose: '2' },
    { ...MORPHINE, medName: 'Fentanyl' },
    {},
    ['med dose: 4 (yours: 2)'],
  ],
  [
    'it is the dose of another remedy by now',
    IBUPROFEN,
    { otcDose: '1 tablet' },
    { ...IBUPROFEN, otcName: 'Aspirin' },
    {},
    ['otc dose: 2 tablets (yours: 1 tablet)'],
  ],
  ['its giver is another', MAYA, OWEN, MAYA, OWEN, []],
  ['a colleague names a third giver', MAYA, OWEN, GRACE, {}, ['performed by: Grace (yours: Owen)']],
  [
    'the server has set back the time of a phone that is ahead',
    at('14:05:00'),
    at('13:55:00'),
    at('14:02:31'),
    at('13:55:00'),
    [],
  ],
  [
    'the server has set back the time before, and a later one is right',
    at('14:05:27'),
    at('14:04:00'),
    at('14:02:31'),
    at('14:04:00'),
    [],
  ],
  ['the server has set it back', at('13:55:00'), at('14:05:00'), at('14:02:31'), {}, []],
])('what is left of a correction when %s', (_, was, fields, now, left, overtaken) => {
  expect(withoutOvertaken({ act: 'correct', fields, was, team: [] }, now)).toEqual({ left, overtaken });
});

test('what was filled in before the first answer counts as empty before, however it goes out', () => {
  // Being sent, this step can't change any more, so withStep puts the correction after it and
  // doesn't join the two.
  const created: Step = { act: 'create', fields: MORPHINE, team: [], isSent: true };
  const noted: Step = { act: 'correct', fields: { notes: 'Slowly' }, was: MORPHINE, team: [] };
  const dosed = { ...noted, fields: { medDose: '2' }, was: { ...MORPHINE, notes: 'Slowly' } };
  // MORPHINE has no notes, so withStep adds `notes: null` to what was seen. 'Itches' then differs
  // from it and counts as a colleague's, which leaves nothing to send.
  const [, alone] = withStep([created], noted);
  expect(withoutOvertaken(alone!, { ...MORPHINE, notes: 'Itches' }).left).toEqual({});
  // Neither correction was sent, so they become one. For notes, the earlier null wins over the
  // 'Slowly' that the second step saw. The server's null therefore counts as unchanged, and both
  // fields go out.
  const [, joined] = withStep([created, alone!], dosed);
  expect(withoutOvertaken(joined!, { ...MORPHINE, notes: null }).left).toEqual({
    notes: 'Slowly',
    medDose: '2',
  });
});
