/*
 * Lets the user pick what a new group is about: one event, or a number of venues. Both steps load
 * their choices, filter them by the typed text and mark what the draft already holds. The draft
 * belongs to the parent: a press builds a new one with choose, which also renews an automatic
 * name, and hands it to onChange. Only the search text is kept here, so it is lost when a step
 * unmounts while the choice stays.
 */
import { useState } from 'react';

import { formatDayLocally } from '@/lib/time/days';
import { eventChoices } from '@/api/chat/reads';
import { venueChoices } from '@/api/venues/directory';
import { Column, Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import { ChosenMark } from '@/components/lists/OptionRow';
import { Text } from '@/components/basics/Text';
import { SearchField } from '@/components/fields/SearchField';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';

import { choose, type GroupDraft } from './groupDraft';
import { StepTitle } from './StepTitle';

interface SourceStepProps {
  draft: GroupDraft;
  /**
   * Receives a whole new draft and not just the changed part, so the parent can store it as it is.
   */
  onChange: (draft: GroupDraft) => void;
}

export function EventStep({ draft, onChange }: SourceStepProps) {
  const [text, setText] = useState('');
  const { data, ...loaded } = useLoaded(eventChoices());
  // Text of nothing but spaces isn't a search, so an empty list then reads "No events available"
  // and not "No events match".
  const isSearching = text.trim() !== '';
  // The fallback name is filled in before the search, so it can be searched for and also ends up
  // in the draft.
  const events = data?.map(({ hostedId, eventName, startDate }) => ({
    id: hostedId,
    name: eventName ?? 'Unnamed Event',
    startDate,
  }));
  // Stays undefined until the data arrives, so that LoadedList can tell "not loaded" from "nothing
  // found".
  const found = events?.filter(({ name }) => name.toLowerCase().includes(text.trim().toLowerCase()));
  return (
    <LoadedList
      {...loaded}
      data={found}
      isCard
      keyOf={({ id }) => id}
      renderItem={({ id, name, startDate }) => (
        <ListRow
          title={name}
          subtitle={startDate ? formatDayLocally(startDate, '1/5/2026') : undefined}
          right={<ChosenMark isChosen={id === draft.event?.id} />}
          onPress={() => onChange(choose(draft, { event: { id, name } }))}
        />
      )}
      empty={
        <EmptyState icon="calendar-outline" title={isSearching ? 'No events match' : 'No events available'} />
      }
    >
      <Column gap="md">
        <StepTitle title="Pick an event" />
        <SearchField value={text} onChangeText={setText} placeholder="Search events..." />
      </Column>
    </LoadedList>
  );
}

/** More venues at once would only be slow, as people search for them by name. */
const MAX_SHOWN = 60;

export function VenueStep({ draft, onChange }: SourceStepProps) {
  const [text, setText] = useState('');
  const loaded = useLoaded(venueChoices());
  const { data } = loaded;
  const chosen = new Set(draft.venues.map(({ id }) => id));
  const found = data?.filter(({ name }) => name.toLowerCase().includes(text.trim().toLowerCase()));
  // Counts all loaded venues and not the found ones, or the search field would vanish as soon as
  // typing narrowed the list. With 60 venues there is no field, with 61 there is.
  const hasMany = (data?.length ?? 0) > MAX_SHOWN;

  function toggle(venue: { id: string; name: string }) {
    // Keeps a venue if exactly one of the two holds: it was chosen, or it was tapped. With A and B
    // chosen, tapping B leaves A, and tapping C gives A, B and C. It goes through data and not
    // found, so choices hidden by the search survive. The chips come from data, so it is there by
    // the time one is tapped.
    const venues = data!.filter(({ id }) => chosen.has(id) !== (id === venue.id));
    onChange(choose(draft, { venues }));
  }

  return (
    <Column gap="md">
      <StepTitle title="Pick venues" text="Tap one or more venues this group covers." />
      {!data?.length && (
        <NotLoaded {...loaded} empty={<EmptyState icon="business-outline" title="No venues available" />} />
      )}
      {hasMany && <SearchField value={text} onChangeText={setText} placeholder="Search venues..." />}
      <Row wrap gap="sm">
        {found?.slice(0, MAX_SHOWN).map((venue) => (
          <Chip
            key={venue.id}
            role="checkbox"
            label={venue.name}
            icon={chosen.has(venue.id) ? 'checkmark' : undefined}
            selected={chosen.has(venue.id)}
            onPress={() => toggle(venue)}
          />
        ))}
      </Row>
      {hasMany && chosen.size > 0 && (
        <Text color="textSecondary">{draft.venues.map(({ name }) => name).join(', ')}</Text>
      )}
    </Column>
  );
}
