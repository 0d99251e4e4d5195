import type { ChartCard } from '../eventCharts';

import { shownCards } from './cardFilters';
import { cardGuardianState, cardStatus, openStatus } from './cardStatus';

const card = (fields: Partial<ChartCard>): ChartCard => ({
  id: 'c',
  patientName: 'Ada Lane',
  patientAge: 34,
  patientSex: 'F',
  chiefComplaint: 'Headache',
  triageLevel: 'green',
  treatmentFacility: null,
  intakeTime: null,
  dischargeTime: null,
  disposition: null,
  isCompleted: false,
  isDeletionPending: false,
  isFastTrack: false,
  pendingTransport: false,
  transferRequested: false,
  consultRequested: false,
  alcoholInvolved: false,
  isMine: false,
  isMinor: false,
  isAlert: null,
  triggerTreatments: [],
  guardian: null,
  ...fields,
});

const NOON = Date.parse('2026-06-06T12:00:30Z');

const CARDS = [
  card({ id: 'old', intakeTime: '2026-06-06T10:00:00Z', isMine: true }),
  card({ id: 'no time', patientName: '' }),
  card({
    id: 'new',
    patientName: 'Zoë O’Brien',
    intakeTime: '2026-06-06T12:00:00Z',
    treatmentFacility: 'tent',
  }),
  card({ id: 'done', intakeTime: '2026-06-06T11:00:00Z', isCompleted: true, chiefComplaint: 'Cut hand' }),
  card({ id: 'mistake', intakeTime: '2026-06-06T09:00:00Z', isDeletionPending: true, isMine: true }),
];

it.each([
  [{ tab: 'active' }, 'new, old, no time'],
  [{ tab: 'my' }, 'mistake, old'],
  [{ tab: 'all' }, 'mistake, new, done, old, no time'],
  [{ tab: 'all', tent: 'tent' }, 'new'],
  [{ tab: 'active', search: ' CUT ' }, 'done'],
  [{ tab: 'completed', search: 'zoe obrien', tent: 'tent' }, 'new'],
  [{ tab: 'my', search: 'unknown' }, 'no time'],
] as const)('%j shows %s', (filter, expected) => {
  const shown = shownCards(CARDS, { search: '', tent: null, ...filter });
  expect(shown.map(({ id }) => id).join(', ')).toBe(expected);
});

it.each<[Partial<ChartCard>, string]>([
  [{ isDeletionPending: true, isCompleted: true }, 'Deletion Pending'],
  [{ isCompleted: true, pendingTransport: true }, 'Completed'],
  [{ isCompleted: true, dischargeTime: '2026-06-06T12:00:00Z' }, 'Completed Jun 6, 08:00'],
  [{ pendingTransport: true, transferRequested: true }, 'Pending Transport'],
  [{ transferRequested: true, isFastTrack: true }, 'Transfer Requested'],
  [{ isFastTrack: true }, 'Fast Track'],
  [{ dischargeTime: '2026-06-06T12:00:00Z' }, 'Left · chart still open'],
  // The discharge is planned for a minute from now.
  [{ dischargeTime: '2026-06-06T12:01:00Z' }, 'Care in Progress'],
  [{}, 'Care in Progress'],
])('%j: %s', (fields, label) => {
  expect(cardStatus(card(fields), NOON, 'America/New_York').label).toBe(label);
});

it('asks for no notes in a chart that waits for its deletion', () => {
  const label = (fields: Partial<ChartCard>) => openStatus(card(fields), NOON, true).label;
  expect(label({ pendingTransport: true })).toBe('Notes Needed');
  expect(label({ isDeletionPending: true })).toBe('Deletion Pending');
});

it('tells of a minor’s guardian until the consent was read on the chart', () => {
  const label = (fields: Partial<ChartCard>, seen: string[] = []) =>
    cardGuardianState(card({ isMinor: true, ...fields }), new Set(seen))?.cardLabel;
  const consent = {
    tokenExpiresAt: null,
    authorizeTreatment: true,
    authorizeTransport: true,
    completedAt: 'noon',
  };
  const guardian = { ...consent, status: 'completed' as const };
  expect(label({})).toBeUndefined();
  expect(label({ triggerTreatments: ['medication'] })).toBe('Guardian Auth Needed');
  expect(label({ triggerTreatments: ['medication'], isMinor: false })).toBeUndefined();
  expect(label({ guardian })).toBe('Guardian Authorized');
  expect(label({ guardian }, ['c:noon'])).toBeUndefined();
  expect(label({ guardian: { ...guardian, authorizeTreatment: false } }, ['c:noon'])).toBe(
    'Guardian Declined Treatment',
  );
});
