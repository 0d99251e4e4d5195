import { useEffect, useEffectEvent } from 'react';

import type { ChartCard } from '@/api/charts/eventCharts';
import { myActiveCharts, treatmentsNeedingNotes } from '@/api/charts/myCharts';
import { chartRecord } from '@/api/charts/reads';
import { openStatus } from '@/api/charts/rules/cardStatus';
import { unreadByChart } from '@/api/chat/chartThreads';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useAuth } from '@/contexts/session/AuthProvider';
import { afterStart } from '@/lib/state/afterStart';
import { loadAhead } from '@/services/data/reads';
import { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Columns } from '../screen/Columns';
import { SectionTitle } from '../basics/SectionTitle';
import { StatusStrip } from './StatusStrip';
import { UnsentLine } from './UnsentLine';
import { PatientSummary } from './PatientSummary';
import { useOpenChart } from './useOpenChart';

/** How many patients' whole charts are loaded before anybody opens them. In a full tent, all of them would be too many. */
const LOADED_AHEAD = 20;

interface MyChartsSectionProps {
  /** Without one: the charts of every event. */
  eventId?: string;
  horizontalPadding?: number;
  onChartsLoaded?: (count: number) => void;
}

/** The charts in progress on whose care team the user is. Draws nothing if there are none. */
export function MyChartsSection({
  eventId,
  horizontalPadding = spacing.lg,
  onChartsLoaded,
}: MyChartsSectionProps) {
  const { user } = useAuth();
  const charts = useLoaded(user?.userId ? myActiveCharts(user.userId, eventId) : null).data;
  const needingNotes = useLoaded(user?.chatUserId ? treatmentsNeedingNotes(user.chatUserId) : null).data;
  const unread = useLoaded(user?.chatUserId ? unreadByChart(user.chatUserId) : null).data;
  useTold(charts?.length, onChartsLoaded, 0);

  if (!charts?.length) return null;
  const lacksNotes = ({ id }: ChartCard) => needingNotes?.some(({ chartId }) => chartId === id);
  return (
    <Column gap="sm" style={{ paddingHorizontal: horizontalPadding }}>
      <SectionTitle title="My Charts" />
      <Columns>
        {charts.map((card, index) => (
          <MyChart
            key={card.id}
            card={card}
            lacksNotes={lacksNotes(card)}
            unread={unread?.get(card.id)}
            isLoadedAhead={index < LOADED_AHEAD}
          />
        ))}
      </Columns>
    </Column>
  );
}

interface MyChartProps {
  card: ChartCard;
  lacksNotes?: boolean;
  unread?: number;
  isLoadedAhead: boolean;
}

function MyChart({ card, lacksNotes, unread, isLoadedAhead }: MyChartProps) {
  const openChart = useOpenChart();
  const now = useServerNow(card.dischargeTime !== null);
  // Loads the chart ahead, so that it can be used where there is no signal.
  useEffect(() => {
    if (isLoadedAhead) return afterStart(() => loadAhead(chartRecord(card.id)));
  }, [card.id, isLoadedAhead]);
  return (
    <Column background="surface" border radius="md" style={{ overflow: 'hidden' }}>
      <PatientSummary
        patient={card}
        details={card.chiefComplaint || 'No chief complaint'}
        unread={unread}
        onPress={() => void openChart({ chartId: card.id, isMine: true })}
      />
      <StatusStrip {...openStatus(card, now, lacksNotes)} />
      <UnsentLine chartId={card.id} />
    </Column>
  );
}

/** Tells the page around a section what it has loaded, and `none` once the section goes. */
function useTold<Value>(
  value: Value | undefined,
  onValue: ((value: Value) => void) | undefined,
  none: Value,
): void {
  const tell = useEffectEvent((known: Value = none) => onValue?.(known));
  useEffect(() => {
    if (value === undefined) return;
    tell(value);
    return () => tell();
  }, [value]);
}
