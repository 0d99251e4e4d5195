/*
 * Lists the draft shifts by venue, where each group can be folded and published as a whole. The
 * loaded shifts are grouped, and each group is flattened into lines: one for its header, then one
 * for each row of cards if it is expanded. Which venues are expanded is kept here by venue key,
 * while the question and the running requests are kept by usePublishing.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useMemo, useState } from 'react';

import { unpublishedShifts, type AdminShift } from '@/api/scheduling/shifts/adminShifts';
import { groupByVenue, type UnpublishedVenueGroup } from '@/api/scheduling/shifts/drafts';
import { Text } from '@/components/basics/Text';
import { LoadedList } from '@/components/lists/LoadedList';
import { Columns, useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { countOf } from '@/lib/text/countOf';
import { toggled } from '@/lib/toggled';

import { ListedShift, ShiftListScreen } from './ShiftList';
import { usePublishing } from './usePublishing';
import { VenueHeader } from './VenueHeader';

/** All drafts, to be shown to providers venue by venue. */
export function UnpublishedShiftsScreen() {
  const { data: shifts, ...loaded } = useLoaded(unpublishedShifts());
  // Stays undefined until there is data, and so does `lines`. That differs from the empty array of
  // a loaded list without drafts.
  const groups = useMemo(() => shifts && groupByVenue(shifts), [shifts]);
  const { isExpanded, toggle } = useExpanded(groups);
  const { isPublishing, askToPublish } = usePublishing();
  const columns = useColumns();
  // `isExpanded` gets a new identity only when the expanded keys change, so a change of
  // `isPublishing` alone doesn't rebuild the lines.
  const lines = useMemo(
    () => groups?.flatMap((group) => linesOf(group, isExpanded(group), columns)),
    [groups, isExpanded, columns],
  );

  return (
    <ShiftListScreen title="Unpublished" subtitle="Draft shifts grouped by venue">
      <LoadedList
        {...loaded}
        data={lines}
        keyOf={({ key }) => key}
        maxWidth={FRAME_WIDTHS.wide}
        renderItem={(line) =>
          'group' in line ? (
            <VenueHeader
              group={line.group}
              isExpanded={line.isExpanded}
              isPublishing={isPublishing(line.group)}
              onToggle={() => toggle(line.group)}
              onPublish={() => askToPublish(line.group)}
            />
          ) : (
            <Columns>
              {line.shifts.map((shift) => (
                <ListedShift key={shift.shiftId} shift={shift} />
              ))}
            </Columns>
          )
        }
        empty={
          <EmptyState
            icon="eye-off-outline"
            title="No unpublished shifts"
            message="Draft shifts will appear here until they are published."
          />
        }
      >
        {groups?.length ? <Count groups={groups} /> : undefined}
      </LoadedList>
    </ShiftListScreen>
  );
}

function Count({ groups }: { groups: readonly UnpublishedVenueGroup[] }) {
  // Groups of 2 and 1 drafts add up to "3 unpublished shifts across 2 venues".
  const shifts = groups.reduce((total, group) => total + group.shifts.length, 0);
  return (
    <Text color="textQuiet">
      {`${countOf(shifts, 'unpublished shift')} across ${countOf(groups.length, 'venue')}`}
    </Text>
  );
}

/**
 * renderItem tells the two kinds apart by the presence of `group`, so a row of shifts must not
 * have that field.
 */
type Line =
  | { key: string; group: UnpublishedVenueGroup; isExpanded: boolean }
  | { key: string; shifts: readonly AdminShift[] };

/** A venue's drafts as lines of the list, which draws only those in sight: there may be hundreds. */
function linesOf(group: UnpublishedVenueGroup, isExpanded: boolean, columns: number): Line[] {
  // The prefix sets a header's key apart from the keys of rows, which are bare shift ids.
  const lines: Line[] = [{ key: `venue ${group.venueKey}`, group, isExpanded }];
  // With 5 shifts and 2 columns, `start` is 0, 2 and 4, and the rows hold 2, 2 and 1 shifts. A
  // folded venue adds no rows. `columns` must be at least 1, or the loop would not end.
  for (let start = 0; isExpanded && start < group.shifts.length; start += columns) {
    const shifts = group.shifts.slice(start, start + columns);
    // `start` is below the length, so the slice has a first shift, and its id can name the row.
    lines.push({ key: shifts[0]!.shiftId, shifts });
  }
  return lines;
}

/** At first all venues are expanded. They are again if the user closes all of them and comes back later. */
function useExpanded(groups: readonly UnpublishedVenueGroup[] | undefined) {
  // Null means that nothing has been folded: every venue counts as expanded, even one that turns
  // up later. Once there is a list, a venue that is not in it is folded.
  const [expanded, setExpanded] = useState<readonly string[] | null>(null);
  // The state outlives a visit to a screen opened on top, so it is looked at on each focus. The
  // empty dependencies keep the effect from running again at each render.
  useFocusEffect(useCallback(() => setExpanded((keys) => (keys?.length ? keys : null)), []));

  const isExpanded = useCallback(
    ({ venueKey }: UnpublishedVenueGroup) => expanded?.includes(venueKey) ?? true,
    [expanded],
  );
  function toggle({ venueKey }: UnpublishedVenueGroup) {
    // The first tap turns null into the keys of all present groups before the tapped one is taken
    // out: with A, B and C, a tap on B leaves A and C.
    const keys = expanded ?? (groups ?? []).map((group) => group.venueKey);
    setExpanded(toggled(keys, venueKey));
  }
  return { isExpanded, toggle };
}
