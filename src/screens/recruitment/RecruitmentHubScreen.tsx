/*
 * Shows the key figures of the recruitment pipeline above a list of entries that lead to its
 * parts. Both halves are built from constant tables, so a new figure or entry is a new row there.
 * The figures come from one load, whose result also goes to the Screen; the entries don't depend
 * on it and can be used while it runs or after it has failed.
 */
import { pipelineStats, type PipelineStats } from '@/api/recruitment/pipeline';
import { FigureCard } from '@/components/basics/FigureCard';
import { ChoiceRow, type Choice } from '@/components/lists/ChoiceRow';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { spacing } from '@/theme/tokens';

import { forRecruiters } from './access';
import type { RecruitmentRoutes } from './routes';

/**
 * The order here is the order on the screen. The keys are checked against PipelineStats, so a
 * figure renamed there stops this table from compiling.
 */
const FIGURES: readonly [key: keyof PipelineStats, label: string][] = [
  ['totalCandidates', 'Total candidates'],
  ['new7d', 'New (7d)'],
  ['needsAttention', 'Needs attention'],
  ['upcomingInterviews7d', 'Upcoming interviews'],
  ['activeCampaigns', 'Active campaigns'],
  ['duplicateGroups', 'Repeat applicants'],
];

/**
 * Spread into the 'needsAttention' card only if its figure is above 0. With 0 the condition gives
 * false, and spreading false adds no props.
 */
const URGENT = { color: 'alert', border: 'alert' } as const;

/**
 * Narrows the routes to these four, so that navigate can be called with a route alone.
 */
type Part =
  'RecruitmentCandidates' | 'RecruitmentCampaigns' | 'RecruitmentInterviews' | 'RecruitmentDuplicates';

const PARTS: readonly (Choice & { route: Part })[] = [
  {
    route: 'RecruitmentCandidates',
    title: 'Candidates',
    subtitle: 'Search and work the applicant pipeline',
    icon: 'people',
    color: 'accent',
  },
  {
    route: 'RecruitmentCampaigns',
    title: 'Campaigns',
    subtitle: 'Job postings and their performance',
    icon: 'megaphone',
    color: 'accent',
  },
  {
    route: 'RecruitmentInterviews',
    title: 'Interviews',
    subtitle: 'Upcoming scheduled interviews',
    icon: 'videocam',
    color: 'accent',
  },
  {
    route: 'RecruitmentDuplicates',
    title: 'Multiple Applications',
    subtitle: 'Applicants who applied more than once',
    icon: 'copy',
    color: 'accent',
  },
];

/**
 * The content is declared further down; this works because function declarations are hoisted,
 * which a const arrow function wouldn't be.
 */
export const RecruitmentHubScreen = forRecruiters(RecruitmentHubContent);

/** The figures of the recruitment pipeline, and the ways to its screens. */
function RecruitmentHubContent({ navigation }: ScreenProps<RecruitmentRoutes, 'RecruitmentHub'>) {
  const loaded = useLoaded(pipelineStats);
  // Held figures win over a failure: the error shows only if there are no figures, and the loading
  // state only if there is neither.
  const { data: stats, failed } = loaded;
  return (
    <Screen
      {...loaded}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Recruitment" onBack={navigation.goBack} />}
    >
      {stats ? (
        <Columns least={120}>
          {FIGURES.map(([key, label]) => (
            <FigureCard
              key={key}
              label={label}
              value={stats[key]}
              {...(key === 'needsAttention' && stats[key] > 0 && URGENT)}
            />
          ))}
        </Columns>
      ) : failed ? (
        <ErrorBanner message="Could not load pipeline stats. Pull to retry." />
      ) : (
        <LoadingState />
      )}
      <Columns most={2} gapY={spacing.sm}>
        {PARTS.map(({ route, ...part }) => (
          <ChoiceRow key={route} {...part} onPress={() => navigation.navigate(route)} />
        ))}
      </Columns>
    </Screen>
  );
}
