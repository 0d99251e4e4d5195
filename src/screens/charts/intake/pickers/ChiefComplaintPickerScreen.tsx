import { useState } from 'react';
import { SectionList } from 'react-native';

import {
  chiefComplaints,
  frequentComplaints,
  recentComplaints,
  type PatientType,
} from '@/api/charts/complaints';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';

import { EmptyState } from '@/components/states/EmptyState';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { useSettledTaps } from '@/components/steps/useSettledTaps';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import type { ScreenProps } from '@/lib/navigation/routes';
import { spacing } from '@/theme/tokens';
import type { ChartRoutes } from '@/screens/charts/routes';
import { PickerSearch } from '@/screens/charts/record/pickers/PickerSearch';

import { TypeToggle } from './TypeToggle';

import { complaintSections } from './complaintSections';
import { ComplaintSuggestion } from './ComplaintSuggestion';
import { pickedComplaint } from './pickerResults';

/** Chooses what a patient complains of, from the list or by describing it. */
export function ChiefComplaintPickerScreen({
  route,
  navigation,
}: ScreenProps<ChartRoutes, 'ChiefComplaintPicker'>) {
  const [patientType, setPatientType] = useState(route.params.patientType);
  const [search, setSearch] = useState('');
  const isOpenersType = patientType === route.params.patientType;

  function choose(complaint: string) {
    pickedComplaint.set({ complaint, patientType });
    navigation.goBack();
  }

  return (
    <Screen scroll={false} header={<ScreenHeader title="Chief Complaint" onBack={navigation.goBack} />}>
      <TypeToggle
        value={patientType}
        onChange={(type) => {
          setPatientType(type);
          setSearch('');
        }}
      />
      <PickerSearch text={search} onChangeText={setSearch} placeholder="Search or describe complaint..." />
      <ComplaintSuggestion
        key={`${patientType} ${search.trim()}`}
        text={search.trim()}
        patientType={patientType}
        onChoose={choose}
      />
      <Complaints
        patientType={patientType}
        search={search}
        chosen={isOpenersType ? route.params.currentComplaint : ''}
        onChoose={choose}
      />
    </Screen>
  );
}

interface ComplaintsProps {
  patientType: PatientType;
  search: string;
  chosen: string;
  onChoose: (complaint: string) => void;
}

function Complaints({ patientType, search, chosen, onChoose }: ComplaintsProps) {
  const { user } = useAuth();
  const catalogue = useLoaded(chiefComplaints(patientType));
  const frequent = useLoaded(frequentComplaints(patientType));
  const recent = useLoaded(user ? recentComplaints(user.userId) : null);
  const { bottom } = useScreenInsets();
  const taps = useSettledTaps('complaints');
  const described = search.trim();
  const ownWords = described !== '' && <OwnWords text={described} onChoose={onChoose} />;
  if (!catalogue.data) {
    return (
      <>
        {ownWords}
        {catalogue.failed ? (
          <ErrorState onRetry={catalogue.refresh} retrying={catalogue.isRefreshing} />
        ) : (
          <LoadingState />
        )}
      </>
    );
  }
  return (
    <SectionList
      style={taps}
      sections={complaintSections(catalogue.data, search, {
        recent: recent.data ?? [],
        frequent: frequent.data ?? [],
      })}
      keyExtractor={({ id }) => id}
      stickySectionHeadersEnabled
      keyboardShouldPersistTaps="handled"
      renderSectionHeader={({ section }) => <SectionTitle text={section.title} />}
      renderItem={({ item: { label } }) => (
        <Column padX="md" style={{ paddingBottom: spacing.sm }}>
          <ChoiceCard title={label} isChosen={label === chosen} onPress={() => onChoose(label)} />
        </Column>
      )}
      ListEmptyComponent={
        <Column fill>
          {ownWords}
          <EmptyState icon="search" title="No complaints match your search" />
        </Column>
      }
      contentContainerStyle={{ flexGrow: 1, paddingBottom: bottom + spacing.md }}
    />
  );
}

/** A patient can be charted whose complaint nobody has listed, and before the list could be read. */
const OwnWords = ({ text, onChoose }: { text: string; onChoose: (complaint: string) => void }) => (
  <Column padX="md" style={{ paddingTop: spacing.sm }}>
    <ChoiceCard title={`Use “${text}”`} icon="pencil" isChosen={false} onPress={() => onChoose(text)} />
  </Column>
);

const SectionTitle = ({ text }: { text: string }) => (
  <Column background="background" padX="md" style={{ paddingTop: 12, paddingBottom: 6 }}>
    <Text size="caption" weight="semiBold" color="textSecondary" capitals heading={2}>
      {text}
    </Text>
  </Column>
);
