import type { ChatUserSummary, EventChatMode } from '@/api/chat/types';

export type GroupType = 'event' | 'venue' | 'private';
export type Step = 'type' | 'source' | 'config' | 'members';

/** A group that is being made. Choices that a later one makes useless stay, but aren't sent. */
export interface GroupDraft {
  type: GroupType | null;
  event: { id: string; name: string } | null;
  venues: { id: string; name: string }[];
  mode: EventChatMode;
  name: string;
  /** The name follows from the other choices. */
  isAutoNamed: boolean;
  description: string;
  members: ChatUserSummary[];
}

/** What the screen that opens the form has chosen already. */
export interface Preset {
  initialGroupType?: GroupType;
  eventId?: string;
  eventName?: string;
}

export function newDraft({ initialGroupType, eventId, eventName }: Preset = {}): GroupDraft {
  const event = eventId && eventName ? { id: eventId, name: eventName } : null;
  return named({
    type: initialGroupType ?? null,
    event,
    venues: [],
    mode: 'all_staff',
    name: '',
    isAutoNamed: true,
    description: '',
    members: [],
  });
}

export function stepsOf({ type, mode }: GroupDraft, preset: Preset = {}): Step[] {
  const asksForSource = type === 'venue' || (type === 'event' && !(preset.eventId && preset.eventName));
  const isChosenByHand = type !== null && !(type === 'event' && mode === 'all_staff');
  return [
    ...(preset.initialGroupType ? [] : (['type'] as const)),
    ...(asksForSource ? (['source'] as const) : []),
    ...(type ? (['config'] as const) : []),
    ...(isChosenByHand ? (['members'] as const) : []),
  ];
}

export function isComplete(step: Step, { type, event, venues, name, members }: GroupDraft): boolean {
  if (step === 'type') return type !== null;
  if (step === 'source') return type === 'event' ? event !== null : venues.length > 0;
  if (step === 'config') return name.trim() !== '';
  return type === 'venue' || members.length > 0;
}

/** The draft with another choice of the event, the venues or the mode in it, and the name that follows from it. */
export function choose(
  draft: GroupDraft,
  choice: Partial<Pick<GroupDraft, 'event' | 'venues' | 'mode'>>,
): GroupDraft {
  return named({ ...draft, ...choice });
}

function named(draft: GroupDraft): GroupDraft {
  const { type, event, venues, mode } = draft;
  if (!draft.isAutoNamed) return draft;
  if (type === 'event' && event) {
    return { ...draft, name: `${event.name} – ${mode === 'all_staff' ? 'All Staff' : 'Ops'}` };
  }
  if (type === 'venue') return { ...draft, name: venues.length === 1 ? `${venues[0]!.name} Group` : '' };
  return draft;
}
