/*
 * Lets the user search and filter upcoming projects, then link one to the event or go on without
 * one. Typed text waits for a pause before it enters the query, while a changed filter enters it
 * at once. A tap on a card loads that project's booked days under a time limit, and the parent
 * gets project and days together once they are there. A ref holds the one link under way, so that
 * a skip can disown a load that has not finished.
 */
import { useRef, useState } from 'react';
import { useWindowDimensions } from 'react-native';

import {
  bookedDays,
  upcomingProjects,
  type BookedDay,
  type ProjectSummary,
} from '@/api/scheduling/events/bookedProjects';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { SearchField } from '@/components/fields/SearchField';
import { LoadedList } from '@/components/lists/LoadedList';
import { WithinEdges } from '@/components/overlays/Layer';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useSearchPause } from '@/contexts/data/useSearchPause';
import { countOf } from '@/lib/text/countOf';
import { messageOf } from '@/lib/text/errorText';
import { TimedOut, withTimeLimit } from '@/lib/time/timeLimit';
import { showAlert } from '@/services/alert';

import { FilterButton, FilterDialog, type ProjectFilter } from './ProjectFilter';
import { ProjectCard } from './ProjectCard';

const LINK_LIMIT_MS = 10_000;
const SEARCH_PAUSE_MS = 400;
/**
 * Compared with the window height divided by the font scale: 800 at a scale of 1 leaves room,
 * while 800 at a scale of 2 counts as 400 and is low.
 */
const MIN_HEIGHT_FOR_SKIP = 480;

interface ProjectLinkStepProps {
  /**
   * Called once the booked days have arrived, and not for a load that failed or was skipped.
   */
  onProjectLinked: (project: ProjectSummary, days: BookedDay[]) => void;
  onSkip: () => void;
}

/** Finds the client's project that an event belongs to. */
export function ProjectLinkStep({ onProjectLinked, onSkip }: ProjectLinkStepProps) {
  const [typed, setTyped] = useState('');
  const [filter, setFilter] = useState<ProjectFilter>({ state: '', order: 'date' });
  const [isFiltering, setFiltering] = useState(false);
  // Trimmed before the pause, so that spaces at either end start no new search. The field's busy
  // mark compares the same trimmed text with this value.
  const search = useSearchPause(typed.trim(), SEARCH_PAUSE_MS);
  const projects = useLoaded(
    upcomingProjects({ search, state: filter.state || undefined, order: filter.order }),
  );
  // One id serves two purposes: the card that bears it shows as linking, and while it is set all
  // cards are disabled.
  const { linkingId, link, stopLinking } = useLink(onProjectLinked);
  // Zero both before the first load and for an empty result; the count is hidden in either case.
  const count = projects.data?.length ?? 0;
  const { height, fontScale } = useWindowDimensions();
  // On a phone held sideways, and with large text, the projects need the room.
  const isLow = height / fontScale < MIN_HEIGHT_FOR_SKIP;

  // The running link must be dropped. Otherwise a load that ends after the skip would still hand
  // over a project that the user passed by.
  function skipLinking() {
    stopLinking();
    onSkip();
  }
  // Sits below the list, or scrolls with it as the footer in a low window. Unlike the cards, it
  // stays enabled while a project is linking.
  const skip = (
    <Touchable onPress={skipLinking} style={{ alignItems: 'center' }}>
      <Text color="textQuiet" align="center" style={{ textDecorationLine: 'underline' }}>
        Skip -- Create Without Project
      </Text>
    </Touchable>
  );
  return (
    <Column fill>
      <WithinEdges>
        <LoadedList
          {...projects}
          columns={useColumns()}
          maxWidth={FRAME_WIDTHS.wide}
          keyOf={({ projectId }) => projectId}
          renderItem={(project) => (
            <ProjectCard
              project={project}
              isLinking={linkingId === project.projectId}
              disabled={linkingId !== null}
              onPress={() => void link(project)}
            />
          )}
          empty={<EmptyState icon="briefcase-outline" title="No upcoming projects found" />}
          footer={isLow ? skip : undefined}
        >
          <Column gap="sm">
            <Text color="textSecondary">
              Link this event to a project to pre-fill details and suggest shifts.
            </Text>
            <SearchField
              value={typed}
              onChangeText={setTyped}
              placeholder="Search by event name or project #..."
              busy={typed.trim() !== search}
            />
            <Row wrap justify="between" gap="sm">
              <FilterButton isActive={filter.state !== ''} onPress={() => setFiltering(true)} />
              {count > 0 && (
                <Text size="label" color="textSecondary">
                  {countOf(count, 'project')}
                </Text>
              )}
            </Row>
          </Column>
        </LoadedList>
      </WithinEdges>
      {!isLow && skip}
      {isFiltering && (
        <FilterDialog filter={filter} onChange={setFilter} onClose={() => setFiltering(false)} />
      )}
    </Column>
  );
}

/** Loads what is booked with a project, one project at a time. */
function useLink(onLinked: ProjectLinkStepProps['onProjectLinked']) {
  const [linkingId, setLinkingId] = useState<string | null>(null);
  // Guards against a second tap. A ref changes at once, while linkingId reaches the cards only
  // with the next render, so two quick taps could otherwise both start a load.
  const running = useRef<ProjectSummary | null>(null);

  // Serves the normal end as well as a skip. The load itself is not cancelled; its outcome just
  // stops being wanted.
  function end() {
    running.current = null;
    setLinkingId(null);
  }
  async function link(project: ProjectSummary) {
    if (running.current) return;
    running.current = project;
    // Asked again after the wait, because a skip may have cleared the ref in the meantime. A late
    // result then neither links nor alerts.
    const isWanted = () => running.current === project;
    setLinkingId(project.projectId);
    try {
      const days = await withTimeLimit(bookedDays(project.sessionId).load(), LINK_LIMIT_MS, 'project');
      if (isWanted()) onLinked(project, days);
    } catch (error) {
      console.warn('[Projects] Linking failed:', messageOf(error));
      if (isWanted()) {
        showAlert(
          'Unable to Link',
          error instanceof TimedOut
            ? 'Request timed out. Check your connection and try again.'
            : 'Could not load project details. Please try again.',
        );
      }
    } finally {
      // By now the ref may hold another project, tapped after a skip. Ending without this test
      // would release the guard of that newer load.
      if (isWanted()) end();
    }
  }
  return { linkingId, link, stopLinking: end };
}
