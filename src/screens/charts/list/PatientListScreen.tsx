import { useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useMemo, useState } from 'react';

import { shownCards, type CardTab } from '@/api/charts/rules/cardFilters';
import { loadSeenGuardianApprovals } from '@/api/charts/rules/guardianState';
import { unreadByChart } from '@/api/chat/chartThreads';
import { useOpenChart } from '@/components/charts/useOpenChart';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useEventCharts } from '@/contexts/charts/useEventCharts';
import { useEventZone } from '@/contexts/events/useEventZone';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { dayHeading } from '@/lib/time/dayHeading';

import type { ChartRoutes } from '../routes';
import { ListControls } from './ListControls';
import { PatientCard } from './PatientCard';

/** The patients of an event. */
export function PatientListScreen({ route: { params } }: ScreenProps<ChartRoutes, 'PatientList'>) {
  const { eventId, eventName } = params;
  const navigation = useNavigation();
  const { user } = useAuth();
  const { data: cards, ...loaded } = useEventCharts(eventId);
  const zone = useEventZone(eventId);
  const unread = useLoaded(user?.chatUserId ? unreadByChart(user.chatUserId) : null).data;
  const seen = useSeenApprovals();
  const openChart = useOpenChart();
  const columns = useColumns();
  const now = useServerNow();

  const [tab, setTab] = useState<CardTab>('active');
  const [search, setSearch] = useState('');
  const [tent, setTent] = useState<string | null>(null);
  const shown = useMemo(() => cards && shownCards(cards, { tab, search, tent }), [cards, tab, search, tent]);

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Patient Charts" subtitle={eventName} onBack={navigation.goBack} />}
    >
      <LoadedList
        {...loaded}
        data={shown}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={({ id }) => id}
        headingOf={({ isDeletionPending, intakeTime }) =>
          isDeletionPending
            ? 'Deletion pending'
            : intakeTime
              ? dayHeading(intakeTime, zone, now)
              : 'No intake time'
        }
        renderItem={(card) => (
          <PatientCard
            card={card}
            zone={zone}
            unread={unread?.get(card.id)}
            seenApprovals={seen}
            onOpen={openChart}
          />
        )}
        failedTitle="Failed to Load Charts"
        empty={
          search.trim() && cards?.length ? (
            <EmptyState
              icon="search"
              title="No Matching Patients"
              message={`No patient ${tent ? 'in this tent' : 'at this event'} matches “${search.trim()}”.`}
              action={tent ? { label: 'Search all tents', onPress: () => setTent(null) } : undefined}
            />
          ) : (
            <EmptyState
              icon="document-text-outline"
              title="No Charts Yet"
              message={
                cards?.length ? 'No patients in this list' : 'Patient charts for this event will appear here.'
              }
            />
          )
        }
      >
        <ListControls
          event={params}
          tab={tab}
          onTab={setTab}
          search={search}
          onSearch={setSearch}
          tent={tent}
          onTent={setTent}
        />
      </LoadedList>
    </Screen>
  );
}

const NONE: ReadonlySet<string> = new Set();

/** The guardians' consents that the user has seen. Read on each return, since the chart that was open may have shown one. */
function useSeenApprovals(): ReadonlySet<string> {
  const [seen, setSeen] = useState(NONE);
  useFocusEffect(useCallback(() => void loadSeenGuardianApprovals().then(setSeen), []));
  return seen;
}
