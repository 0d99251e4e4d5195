import { useState } from 'react';

import type { CandidateFilters } from '@/api/recruitment/candidates';
import { filterOptions } from '@/api/recruitment/pipeline';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { OptionRow } from '@/components/lists/OptionRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { spacing } from '@/theme/tokens';

import type { RecruitmentRoutes } from '../routes';
import { pendingCandidateFilters } from './pendingFilters';

/** Sets the filters for the list of candidates, which takes them when it shows again. */
export function CandidateFilterScreen({
  route,
  navigation,
}: ScreenProps<RecruitmentRoutes, 'RecruitmentCandidateFilter'>) {
  const [filters, setFilters] = useState<CandidateFilters>(route.params?.current ?? {});
  const loaded = useLoaded(filterOptions);
  const { data: options } = loaded;
  const { homeState, campaignId, position, source } = filters;
  const plain = (values: readonly string[]) => values.map((value) => ({ value, label: value }));

  function apply() {
    pendingCandidateFilters.set(filters);
    navigation.goBack();
  }
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Filter Candidates"
          onBack={navigation.goBack}
          rightLabel="Apply"
          onRightPress={apply}
        />
      }
    >
      {(homeState || campaignId || position || source) && (
        <Row justify="end">
          <TextButton label="Clear all" onPress={() => setFilters({})} />
        </Row>
      )}
      {options ? (
        <Columns>
          <Options
            title="State"
            options={plain(options.states)}
            chosen={homeState}
            onChoose={(chosen) => setFilters({ ...filters, homeState: chosen })}
          />
          <Options
            title="Campaign"
            options={[
              { value: 'none', label: 'No campaign' },
              ...options.campaigns.map(({ id, title, status }) => ({
                value: id,
                label: `${title || 'Untitled'}${status === 'Closed' ? ' (closed)' : ''}`,
              })),
            ]}
            chosen={campaignId}
            onChoose={(chosen, campaignTitle) =>
              setFilters({ ...filters, campaignId: chosen, campaignTitle })
            }
          />
          <Options
            title="Position"
            options={plain(options.positions)}
            chosen={position}
            onChoose={(chosen) => setFilters({ ...filters, position: chosen })}
          />
          <Options
            title="Source"
            options={plain(options.sources)}
            chosen={source}
            onChoose={(chosen) => setFilters({ ...filters, source: chosen })}
          />
        </Columns>
      ) : (
        <NotLoaded {...loaded} failedTitle="Could not load filter options." />
      )}
    </Screen>
  );
}

interface OptionsProps {
  title: string;
  options: readonly { value: string; label: string }[];
  chosen: string | undefined;
  /** Gets nothing when the user taps the chosen option again, which clears it. */
  onChoose: (value?: string, label?: string) => void;
}

function Options({ title, options, chosen, onChoose }: OptionsProps) {
  return (
    <RowGroup title={title}>
      {options.map(({ value, label }) => (
        <OptionRow
          key={value}
          label={label}
          selected={value === chosen}
          onPress={() => (value === chosen ? onChoose() : onChoose(value, label))}
        />
      ))}
      {options.length === 0 && (
        <Text color="textSecondary" style={{ padding: spacing.md }}>
          No options
        </Text>
      )}
    </RowGroup>
  );
}
