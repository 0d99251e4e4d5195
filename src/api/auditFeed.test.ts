import { actorLabel, filterAuditEvents, mergeAuditEvents, type AuditEvent } from './auditFeed';

const event = (id: string, more: Partial<AuditEvent> = {}) =>
  ({
    id,
    occurred_at: `2026-07-04T12:00:0${id}Z`,
    kind: 'rpc_action',
    parent_event_id: null,
    ...more,
  }) as AuditEvent;

test('an event that comes twice shows once, in the order in which things happened', () => {
  const merged = mergeAuditEvents([event('3'), event('1')], [event('2'), event('3')]);
  expect(merged.map(({ id }) => id)).toEqual(['3', '2', '1']);
});

test('the feed is searched by what happened to what, and orphans can be hidden', () => {
  const events = [
    event('1', { summary: 'Changed Grace Lin' }),
    event('2', { kind: 'db_change', trace_id: 'ab12' }),
  ];
  const found = (text: string, hidesOrphans: boolean) =>
    filterAuditEvents(events, { text, hidesOrphans }).map(({ id }) => id);
  expect(found(' ', true)).toEqual(['1']);
  expect(found(' ', false)).toEqual(['1', '2']);
  expect(found(' GRACE ', false)).toEqual(['1']);
  expect(found('AB1', false)).toEqual(['2']);
  expect(actorLabel(event('1', { actor_type: 'user', actor_email: 'ada@sentrova.test' }))).toBe('ada');
});
