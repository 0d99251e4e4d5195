import { useNavigation } from '@react-navigation/native';

import { hasBingo } from '@/api/bingo/games';
import { hasSiteMap } from '@/api/events/siteMap';
import type { EventSectionKey } from '@/api/shifts/eventPage';
import type { Shift } from '@/api/shifts/shift';
import { returnablesOf } from '@/api/turnout/equipment';
import { eventTurnouts } from '@/api/turnout/turnouts';
import type { UserProfile } from '@/api/userProfile';
import type { IconName } from '@/components/basics/Icon';
import type { ColorValue } from '@/components/basics/useColor';
import { RowGroup } from '@/components/lists/RowGroup';
import { Section } from '@/components/basics/SectionTitle';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { colors } from '@/theme/tokens';

import { ActionRow } from './ActionRow';

interface EventSectionListProps {
  shift: Pick<Shift, 'eventId' | 'eventName'> & Partial<Pick<Shift, 'facilityId' | 'facilityName'>>;
  unlocked: readonly EventSectionKey[];
  /** Whether the event runs the dispatch board. */
  eventUseCad: boolean;
}

/** The event's tools that the user may open now. */
export function EventSectionList({ shift, unlocked, eventUseCad }: EventSectionListProps) {
  const { navigate } = useNavigation();
  const { userProfile } = useAuth();
  const { eventId, eventName, facilityId, facilityName } = shift;
  const siteMap = useLoaded(eventId && unlocked.includes('SiteMap') ? hasSiteMap(eventId) : null);

  const mayPlay = unlocked.includes('Bingo') && Boolean(facilityId);
  const bingo = useLoaded(eventId && mayPlay ? hasBingo(eventId) : null);

  const runsEvent = userProfile?.eventOps || userProfile?.dispatchConsole;
  const isOver = unlocked.includes('EventLog') && !unlocked.includes('CrewTurnout');
  const turnouts = useLoaded(eventId && runsEvent && isOver ? eventTurnouts(eventId) : null);

  const facts = {
    unlocked,
    profile: userProfile,
    eventUseCad,
    hasMap: siteMap.data ?? false,
    hasBingo: bingo.data ?? false,
    isEquipmentOut: turnouts.data?.some((held) => returnablesOf(held).length > 0) ?? false,
  };
  const tools = toolsFor(facts);
  if (tools.length === 0) return null;

  function open(tool: Tool, of: string) {
    if (tool !== 'BingoGame') return navigate(tool, { eventId: of, eventName });
    const isOps = userProfile?.eventOps ?? false;
    navigate(tool, { eventId: of, eventName, facilityId, facilityName, isOps });
  }

  return (
    <Section title="Event Resources">
      <RowGroup>
        {tools.map((tool) => (
          <ActionRow key={tool} {...LOOKS[tool]} onPress={() => eventId && open(tool, eventId)} />
        ))}
      </RowGroup>
    </Section>
  );
}

type Tool =
  'SiteMap' | 'DispatchLite' | 'CrewTurnoutWizard' | 'CrewTurnoutList' | 'EventActivityLog' | 'BingoGame';

const LOOKS: Record<Tool, { label: string; icon: IconName; iconColor: ColorValue }> = {
  SiteMap: { label: 'Site Map', icon: 'map', iconColor: colors.hvBlue },
  DispatchLite: { label: 'Dispatch Console', icon: 'radio', iconColor: colors.hvRed },
  CrewTurnoutWizard: { label: 'Crew Turnout', icon: 'body', iconColor: colors.hvBlue },
  CrewTurnoutList: { label: 'Turnout Roster', icon: 'clipboard', iconColor: 'success' },
  EventActivityLog: { label: 'Event Log', icon: 'document-text', iconColor: 'alert' },
  BingoGame: { label: 'Festival Bingo', icon: 'grid', iconColor: 'accent' },
};

interface ToolFacts extends Pick<EventSectionListProps, 'unlocked' | 'eventUseCad'> {
  profile: Pick<UserProfile, 'dispatchConsole' | 'eventOps'> | null;
  /** Whether the event's map has any places. */
  hasMap: boolean;
  /** Whether the user works in a tent and the event has a bingo card. */
  hasBingo: boolean;
  /** Whether the shift is over and equipment is still to be returned. */
  isEquipmentOut: boolean;
}

export function toolsFor(facts: ToolFacts): Tool[] {
  const { unlocked, profile, eventUseCad, hasMap, hasBingo, isEquipmentOut } = facts;
  const { dispatchConsole = false, eventOps = false } = profile ?? {};
  const runsEvent = eventOps || dispatchConsole;
  const isOpen: Record<Tool, boolean> = {
    SiteMap: unlocked.includes('SiteMap') && hasMap,
    DispatchLite: unlocked.includes('Dispatch') && dispatchConsole && eventUseCad,
    CrewTurnoutWizard: unlocked.includes('CrewTurnout') && runsEvent,
    CrewTurnoutList: (unlocked.includes('CrewTurnout') || isEquipmentOut) && runsEvent,
    EventActivityLog: unlocked.includes('EventLog') && runsEvent,
    // Event staff also see the game without a card, since they create the first one there.
    BingoGame: unlocked.includes('Bingo') && (hasBingo || eventOps),
  };
  return (Object.keys(isOpen) as Tool[]).filter((tool) => isOpen[tool]);
}
