import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { ScrollView } from 'react-native';

import {
  candidates,
  CANDIDATE_STATUSES,
  repeatedEmails,
  type CandidateFilters,
  type CandidateQuery,
} from '@/api/recruitment/candidates';
import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { RemovableChip } from '@/components/basics/RemovableChip';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { ChoiceChip } from '@/components/fields/ChipSelect';
import { SearchField } from '@/components/fields/SearchField';
import { LoadedList } from '@/components/lists/LoadedList';
import { OptionRow } from '@/components/lists/OptionRow';
import { SHOWS_SCROLL_BAR } from '@/components/lists/scrollBar';
import { PickerModal } from '@/components/overlays/PickerModal';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { usePages } from '@/contexts/data/usePages';
import { useSearchPause } from '@/contexts/data/useSearchPause';
import type { ScreenProps } from '@/lib/navigation/routes';
import { countOf } from '@/lib/text/countOf';
import { toggled } from '@/lib/toggled';
import { spacing } from '@/theme/tokens';

import { forRecruiters } from '../access';
import { CandidateCard } from '../CandidateCard';
import { getStatusColors } from '../looks';
import type { RecruitmentRoutes } from '../routes';
import { consumePendingCandidateFilters } from './pendingFilters';

type SortOption = Required<CandidateQuery>['sort'] & { label: string };

const SORT_OPTIONS: readonly [SortOption, ...SortOption[]] = [
  { label: 'Applied — newest first', field: 'applied', dir: 'desc' },
  { label: 'Applied — oldest first', field: 'applied', dir: 'asc' },
  { label: 'Name A–Z', field: 'name', dir: 'asc' },
  { label: 'Name Z–A', field: 'name', dir: 'desc' },
];

export const CandidateListScreen = forRecruiters(CandidateListContent);

/** All applications, narrowed down by a search and filters. */
function CandidateListContent({ navigation }: ScreenProps<RecruitmentRoutes, 'RecruitmentCandidates'>) {
  const [text, setText] = useState('');
  const search = useSearchPause(text);
  const [statuses, setStatuses] = useState<readonly string[]>([]);
  const [filters, setFilters] = useState<CandidateFilters>({});
  const [sort, setSort] = useState(SORT_OPTIONS[0]);
  const [isSorting, setSorting] = useState(false);
  const { field, dir } = sort;
  const { campaignTitle: _, ...wanted } = filters;
  const found = usePages(candidates({ ...wanted, statuses, search, sort: { field, dir } }));
  const repeated = useLoaded(repeatedEmails).data;
  const columns = useColumns();

  useFocusEffect(
    useCallback(() => {
      const chosen = consumePendingCandidateFilters();
      if (chosen) setFilters(chosen);
    }, []),
  );

  const isFiltered = Object.values(wanted).some(Boolean);
  const total = found.data?.[0]?.total ?? 0;
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Candidates" onBack={navigation.goBack} />}
    >
      <Row gap="sm" padX="md" style={{ paddingTop: 12 }}>
        <Column fill>
          <SearchField placeholder="Search name or email" value={text} onChangeText={setText} />
        </Column>
        <IconButton
          icon="funnel-outline"
          label={isFiltered ? 'Filter, in use' : 'Filter'}
          color={isFiltered ? 'primaryContrast' : 'iconPrimary'}
          background={isFiltered ? 'primary' : 'surface'}
          onPress={() => navigation.navigate('RecruitmentCandidateFilter', { current: filters })}
        />
        <IconButton icon="swap-vertical" label="Sort" background="surface" onPress={() => setSorting(true)} />
      </Row>
      <StatusChips statuses={statuses} onChange={setStatuses} />
      <LoadedList
        {...found}
        columns={columns}
        isDense
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={({ id }) => id}
        renderItem={(candidate) => (
          <CandidateCard
            candidate={candidate}
            isDuplicate={repeated?.includes(candidate.email?.trim().toLowerCase() ?? '')}
          />
        )}
        failedTitle="Could not load candidates."
        empty={
          <EmptyState
            icon="people-outline"
            title="No candidates found"
            message="Try adjusting your search or filters"
          />
        }
      >
        <Column gap="sm">
          <FilterChips filters={filters} onChange={setFilters} />
          {found.data && (
            <Text size="label" color="textSecondary" aria-live="polite">
              {countOf(total, 'candidate')}
            </Text>
          )}
        </Column>
      </LoadedList>
      <PickerModal visible={isSorting} onClose={() => setSorting(false)}>
        <Column gap="sm" role="radiogroup" aria-label="Sort by">
          <SectionTitle title="Sort by" />
          {SORT_OPTIONS.map((option) => (
            <OptionRow
              key={option.label}
              label={option.label}
              selected={option === sort}
              onPress={() => {
                setSort(option);
                setSorting(false);
              }}
            />
          ))}
        </Column>
      </PickerModal>
    </Screen>
  );
}

interface StatusChipsProps {
  statuses: readonly string[];
  onChange: (statuses: readonly string[]) => void;
}

function StatusChips({ statuses, onChange }: StatusChipsProps) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={SHOWS_SCROLL_BAR}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0, flexShrink: 0 }}
      contentContainerStyle={{ gap: spacing.sm, paddingHorizontal: spacing.md, paddingVertical: spacing.sm }}
    >
      {CANDIDATE_STATUSES.map((status) => (
        <ChoiceChip
          key={status}
          label={status}
          isOneOfMany
          isChosen={statuses.includes(status)}
          color={getStatusColors(status).text}
          onPress={() => onChange(toggled(statuses, status))}
        />
      ))}
    </ScrollView>
  );
}

interface FilterChipsProps {
  filters: CandidateFilters;
  onChange: (filters: CandidateFilters) => void;
}

function FilterChips({ filters, onChange }: FilterChipsProps) {
  const { homeState, campaignId, campaignTitle, position, source } = filters;
  const chips: [label: string | undefined, without: CandidateFilters][] = [
    [homeState, { homeState: undefined }],
    [campaignId && (campaignTitle ?? 'Campaign'), { campaignId: undefined, campaignTitle: undefined }],
    [position, { position: undefined }],
    [source, { source: undefined }],
  ];
  const shown = chips.filter(([label]) => label);
  if (shown.length === 0) return null;
  return (
    <Row wrap gap="sm">
      {shown.map(([label, without]) => (
        <RemovableChip key={label} label={label!} onRemove={() => onChange({ ...filters, ...without })} />
      ))}
    </Row>
  );
}
