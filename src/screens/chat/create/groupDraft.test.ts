/*
 * Tests the rules of the draft as plain functions, without drawing the form: which steps are
 * asked, how the automatic name follows the choices, and when a step counts as complete.
 */
import { choose, isComplete, newDraft, stepsOf, type GroupDraft, type Preset } from './groupDraft';

const opening: Preset = { initialGroupType: 'event', eventId: 'e1', eventName: 'Fair' };
/**
 * Lays the given fields over a fresh draft without going through choose, so the name isn't renewed
 * here. The preset goes to both functions, as each reads it.
 */
const steps = (draft: Partial<GroupDraft>, preset?: Preset) =>
  stepsOf({ ...newDraft(preset), ...draft }, preset).join(' ');

test('only what is still open is asked', () => {
  expect([
    steps({}),
    steps({ type: 'event' }),
    steps({ type: 'event', mode: 'custom_ops' }),
    steps({ type: 'venue' }),
    steps({ type: 'private' }),
    steps({}, opening),
    steps({ mode: 'custom_ops' }, opening),
    steps({}, { initialGroupType: 'event' }),
    steps({}, { initialGroupType: 'private' }),
  ]).toEqual([
    'type',
    'type source config',
    'type source config members',
    'type source config members',
    'type config members',
    'config',
    'config members',
    'source config',
    'config members',
  ]);
});

// Covers both sides of isAutoNamed: while it is true choose rewrites the name, and once it is
// false the typed name stays.
test('the name follows the choices until somebody types one', () => {
  const all = newDraft(opening);
  expect(all.name).toBe('Fair – All Staff');
  expect(choose(all, { mode: 'custom_ops' }).name).toBe('Fair – Ops');
  const typed = { ...all, name: 'Mine', isAutoNamed: false };
  expect(choose(typed, { mode: 'custom_ops' }).name).toBe('Mine');

  // One venue lends the group its name; with a second one the automatic name is emptied.
  const arena = { id: 'v1', name: 'Arena' };
  const one = choose(newDraft({ initialGroupType: 'venue' }), { venues: [arena] });
  expect(one.name).toBe('Arena Group');
  expect(choose(one, { venues: [arena, { id: 'v2', name: 'Pier' }] }).name).toBe('');
});

test('a venue group may begin empty, the others by hand may not', () => {
  const draft = newDraft();
  expect(isComplete('members', { ...draft, type: 'venue' })).toBe(true);
  expect(isComplete('members', { ...draft, type: 'private' })).toBe(false);
  expect(isComplete('config', { ...draft, name: '  ' })).toBe(false);
});
