/*
 * Lists the clients' projects with a search field and tabs by status, as a table on tablets and as
 * cards elsewhere. The search words and the chosen tab together make the query that usePages
 * loads. Its pages mix two sorts of lines, counts for the tabs and projects for the list, which
 * are separated here before drawing. A tap on a project opens ProjectDetail with its id, and the
 * button in the header opens NewRequest.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { ScrollView } from 'react-native';

import { projectHub, type ProjectCounts } from '@/api/projects/projects';
import { Row } from '@/components/basics/Box';
import { Chip } from '@/components/basics/Chip';
import { IconButton } from '@/components/basics/IconButton';
import { useIsTextLarge } from '@/components/basics/useTextRoom';
import { SearchField } from '@/components/fields/SearchField';
import { LoadedList } from '@/components/lists/LoadedList';
import { NotificationBell } from '@/components/notifications/NotificationBell';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useResponsive } from '@/components/screen/useResponsive';
import { EmptyState } from '@/components/states/EmptyState';
import { usePages } from '@/contexts/data/usePages';
import { useSearchPause } from '@/contexts/data/useSearchPause';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { colors, spacing } from '@/theme/tokens';

import { forProjectHub } from './access';
import { ProjectCard, ProjectColumns, ProjectLine } from './ProjectCard';

/**
 * The key picks the tab's number from ProjectCounts, the status goes into the query. "All
 * Requests" has no status, so its query is made with undefined.
 */
const TABS: readonly { key: keyof ProjectCounts; label: string; status?: string }[] = [
  { key: 'all', label: 'All Requests' },
  { key: 'new', label: 'New', status: 'New' },
  { key: 'inProgress', label: 'In Progress', status: 'In Progress' },
  { key: 'confirmed', label: 'Confirmed', status: 'Confirmed' },
  { key: 'covered', label: 'Covered', status: 'Covered' },
];
const SEARCH_PAUSE_MS = 400;

export const ProjectHubScreen = forProjectHub(ProjectHub);

/** The clients' projects, the newest first. */
function ProjectHub() {
  useHideSharedHeader();
  const { goBack, navigate } = useNavigation();
  const { isTablet } = useResponsive();
  // Large words don't fit the table's cells.
  const isTable = !useIsTextLarge() && isTablet;
  // Used for cards only; the table passes 1 instead, since each of its lines takes the full width.
  const columns = useColumns();
  // Holds the entry of TABS itself, not its key. The selected chip is found by comparing objects,
  // so setTab must be given an entry of that same array, never a copy.
  const [tab, setTab] = useState(TABS[0]!);
  const [text, setText] = useState('');
  // The field shows text, while the query and the title of the empty state use search. That way
  // the title speaks of the words that the list was asked for, not of those still being typed.
  const search = useSearchPause(text, SEARCH_PAUSE_MS);
  // The rest of the result goes to LoadedList as it is; data is taken out because the list must
  // get the projects alone.
  const { data, ...pages } = usePages(projectHub(search, tab.status));
  // Takes the first counts among all loaded lines. From lines with counts, project A and project B
  // it yields those counts, and the projects below become A and B. It is undefined while there is
  // no data.
  const newest = data?.flatMap((line) => ('counts' in line ? [line.counts] : []))[0];
  // The last counts stay while the projects of another status load.
  const [counts, setCounts] = useState(newest);
  // Setting state during render makes React render again at once, before the children are drawn
  // with old numbers. The comparison ends this: in the next pass both are the same object. It
  // relies on the loaded data keeping its identity between renders; counts built anew each time
  // would loop. The test for newest keeps undefined from wiping the numbers that the tabs still
  // show.
  if (newest && newest !== counts) setCounts(newest);
  // Stays undefined before the first data, which lets the list tell "nothing loaded yet" from an
  // empty result.
  const projects = data?.flatMap((line) => ('project' in line ? [line.project] : []));
  // Both components take a project and onPress, so renderItem needn't know which one it draws. The
  // column titles are shown only with the table, and only above at least one project.
  const Line = isTable ? ProjectLine : ProjectCard;

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Project Hub"
          onBack={goBack}
          actions={
            <Row gap="sm">
              <NotificationBell />
              <IconButton
                icon="add"
                label="New"
                color={colors.white}
                background={colors.hvRed}
                onPress={() => navigate('NewRequest')}
              />
            </Row>
          }
        />
      }
    >
      <LoadedList
        {...pages}
        data={projects}
        maxWidth={FRAME_WIDTHS.wide}
        isCard={isTable}
        columns={isTable ? 1 : columns}
        keyOf={({ id }) => id}
        renderItem={(project) => (
          <Line project={project} onPress={() => navigate('ProjectDetail', { projectId: project.id })} />
        )}
        empty={
          <EmptyState
            icon="folder-open-outline"
            title={search ? 'No projects match your search' : 'No projects found'}
          />
        }
      >
        <>
          <SearchField
            value={text}
            onChangeText={setText}
            placeholder="Search projects, clients, ID#..."
            autoCapitalize="none"
            autoCorrect={false}
            returnKeyType="search"
          />
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            style={{ marginTop: spacing.sm }}
          >
            <Row gap="sm" role="tablist">
              {TABS.map((choice) => (
                <Chip
                  key={choice.key}
                  role="tab"
                  label={`${choice.label} ${counts?.[choice.key] ?? ''}`.trim()}
                  selected={choice === tab}
                  onPress={() => setTab(choice)}
                />
              ))}
            </Row>
          </ScrollView>
          {isTable && Boolean(projects?.length) && <ProjectColumns />}
        </>
      </LoadedList>
    </Screen>
  );
}
