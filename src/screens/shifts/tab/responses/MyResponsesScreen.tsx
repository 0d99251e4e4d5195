/*
 * Loads the provider's answers to open shifts, sorts them into groups of cards, and opens one at a
 * time in a detail sheet. A choice in the sheet goes to `change`, which closes the sheet, shows
 * the new list at once and sends the change. The groups are worked out anew from the loaded list
 * in each render, so a changed answer moves to its new group without any further state.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { myResponses } from '@/api/marketplace/reads';
import { responseOutcome, type ShiftResponse } from '@/api/marketplace/responses';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Section } from '@/components/basics/SectionTitle';
import { useSending } from '@/components/forms/useSending';
import { ListRow } from '@/components/lists/ListRow';
import { ReaffirmInterestSection } from '@/components/marketplace/ReaffirmInterestSection';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { LegacyUserId } from '@/lib/ids';
import { showAlert } from '@/services/alert';
import { colors } from '@/theme/tokens';

import { send, withAction, type ResponseAction } from './actions';
import { MyResponseCard } from './MyResponseCard';
import { ResponseDetailSheet } from './ResponseDetailSheet';

interface MyResponsesScreenProps {
  bubbleUserId: LegacyUserId;
  onSwitchToOpenShifts: () => void;
}

/** What the provider has answered to open shifts, and what came of it. */
export function MyResponsesScreen({ bubbleUserId, onSwitchToOpenShifts }: MyResponsesScreenProps) {
  const { navigate } = useNavigation();
  // The same read is loaded below and handed to `showAtOnce` in `change`. They must match, or the
  // change would be shown in a list that this screen doesn't display.
  const read = myResponses(bubbleUserId);
  const loaded = useLoaded(read);
  const { data } = loaded;
  // Only the id is kept. The row is looked up in the loaded list in each render, so the sheet
  // shows the current answer and gets null once that answer has left the list.
  const [openId, setOpenId] = useState<string | null>(null);
  const { run } = useSending();

  // Sends one choice from the sheet. `withAction` gives the list as it will look and `send` does
  // the real work, so the two must treat an action alike.
  function change(response: ShiftResponse, action: ResponseAction) {
    void run(
      async () => {
        // Closed before the request, so that the user sees the list change and can open another
        // answer while this one is being sent.
        setOpenId(null);
        const changed = await showAtOnce(
          read,
          (responses) => withAction(responses, response, action),
          () => send(response, action),
        );
        // Nothing has failed here, so `failureTitle` doesn't cover it: the request went through
        // but changed no answer, and the user has to be told why.
        if (changed === 0) {
          showAlert("Can't undo this one", 'A scheduler has already recorded an outcome on this response.');
        }
      },
      { failureTitle: "Couldn't save" },
      response.id,
    );
  }

  return (
    <Screen {...loaded} maxWidth={FRAME_WIDTHS.wide}>
      <ReaffirmInterestSection />
      <Card pad={0} gap={0} style={{ overflow: 'hidden' }}>
        <ListRow
          icon="calendar"
          iconColor={colors.hvRed}
          title="My Availability"
          subtitle="See and edit the times you've blocked off"
          onPress={() => navigate('MyAvailability')}
        />
      </Card>
      {data ? (
        <Responses data={data} onOpen={({ id }) => setOpenId(id)} onBrowse={onSwitchToOpenShifts} />
      ) : (
        <NotLoaded {...loaded} />
      )}
      <ResponseDetailSheet
        row={data?.find(({ id }) => id === openId) ?? null}
        onClose={() => setOpenId(null)}
        onAction={(response, action) => void change(response, action)}
      />
    </Screen>
  );
}

interface ResponsesProps {
  data: ShiftResponse[];
  onOpen: (response: ShiftResponse) => void;
  onBrowse: () => void;
}

/**
 * Splits the answers by outcome first and by state second. With two waiting bids, one waiting "not
 * available" and three settled answers, it shows halves of two and one and a button "History (3)".
 */
function Responses({ data, onOpen, onBrowse }: ResponsesProps) {
  // The history starts folded. This hook has to stay above the early return for an empty list,
  // since hooks must run in the same order in each render.
  const [showsHistory, setShowsHistory] = useState(false);
  if (data.length === 0) {
    return (
      <EmptyState
        icon="checkmark-done"
        title="You haven't responded to any open shifts yet."
        action={{ label: 'Browse Open Shifts', onPress: onBrowse }}
      />
    );
  }
  // The state alone doesn't tell whether an answer is still open: a bid that was selected is still
  // `interested`, but belongs to the history.
  const waiting = data.filter((response) => responseOutcome(response) === 'waiting');
  // The exact opposite of the filter above, so each answer is in one of the two lists and none is
  // lost.
  const history = data.filter((response) => responseOutcome(response) !== 'waiting');
  return (
    <>
      <Half
        title="Waiting on scheduling"
        subtitle="Bids you’re in the running for. Tap one to withdraw or update it."
        responses={waiting.filter(({ state }) => state === 'interested')}
        onOpen={onOpen}
      />
      <Half
        title="Unavailable & passed"
        subtitle="Shifts you turned down that are still open. Tap one to undo."
        responses={waiting.filter(({ state }) => state !== 'interested')}
        onOpen={onOpen}
      />
      {history.length > 0 && (
        <Button
          kind="plain"
          icon={showsHistory ? 'chevron-up' : 'chevron-down'}
          label={`History (${history.length})`}
          onPress={() => setShowsHistory(!showsHistory)}
        />
      )}
      {showsHistory && <Cards responses={history} onOpen={onOpen} />}
    </>
  );
}

/**
 * Extends the props of `Cards`, so that `Half` can pass on whatever is left after its own title
 * and subtitle.
 */
interface HalfProps extends CardsProps {
  title: string;
  subtitle: string;
}

function Half({ title, subtitle, ...cards }: HalfProps) {
  // An empty half shows nothing at all, not even its title.
  if (cards.responses.length === 0) return null;
  return (
    <Section title={title} hint={subtitle}>
      <Cards {...cards} />
    </Section>
  );
}

interface CardsProps {
  responses: ShiftResponse[];
  onOpen: (response: ShiftResponse) => void;
}

/**
 * Used by both halves and the history, so that an answer looks and opens the same wherever it is
 * listed.
 */
function Cards({ responses, onOpen }: CardsProps) {
  return (
    <Columns>
      {responses.map((response) => (
        <MyResponseCard key={response.id} row={response} onPress={() => onOpen(response)} />
      ))}
    </Columns>
  );
}
