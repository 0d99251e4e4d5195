import { UNLOCKED_BY_PHASE } from '@/api/shifts/eventPage';

import { toolsFor } from './EventSectionList';

const EVENT = { eventUseCad: true, hasMap: true, hasBingo: false, isEquipmentOut: false };
const EVERYTHING = { dispatchConsole: true, eventOps: true };

test('the tools of an event open with the check-in', () => {
  const toolsIn = (phase: keyof typeof UNLOCKED_BY_PHASE) =>
    toolsFor({ ...EVENT, profile: EVERYTHING, unlocked: UNLOCKED_BY_PHASE[phase] });
  expect(toolsIn('en_route')).toEqual(['SiteMap']);
  expect(toolsIn('active')).toEqual([
    'SiteMap',
    'DispatchLite',
    'CrewTurnoutWizard',
    'CrewTurnoutList',
    'EventActivityLog',
    'BingoGame',
  ]);
  expect(toolsIn('completed')).toEqual(['SiteMap', 'EventActivityLog']);

  const late = { ...EVENT, unlocked: UNLOCKED_BY_PHASE.completed, isEquipmentOut: true };
  expect(toolsFor({ ...late, profile: EVERYTHING })).toContain('CrewTurnoutList');
  expect(toolsFor({ ...late, profile: null })).toEqual(['SiteMap']);
});

test('and only to those who work with them, where the event has them', () => {
  const unlocked = UNLOCKED_BY_PHASE.active;
  const eventOps = { dispatchConsole: false, eventOps: true };
  expect(toolsFor({ ...EVENT, unlocked, profile: null })).toEqual(['SiteMap']);
  expect(toolsFor({ ...EVENT, unlocked, profile: eventOps })).not.toContain('DispatchLite');
  expect(toolsFor({ ...EVENT, unlocked, profile: EVERYTHING, eventUseCad: false, hasMap: false })).toEqual([
    'CrewTurnoutWizard',
    'CrewTurnoutList',
    'EventActivityLog',
    'BingoGame',
  ]);
  expect(toolsFor({ ...EVENT, hasBingo: true, unlocked, profile: null })).toEqual(['SiteMap', 'BingoGame']);
});
