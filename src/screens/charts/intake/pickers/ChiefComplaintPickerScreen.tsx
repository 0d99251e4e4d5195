import { useState } from 'react';

import {
  chiefComplaints,
  frequentComplaints,
  recentComplaints,
  type PatientType,
} from '@/api/charts/complaints';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { ChoiceList, ChoiceSearch } from '@/components/lists/ChoiceList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import type { ChartRoutes } from '@/screens/charts/routes';

import { TypeToggle } from './TypeToggle';

import { offeredComplaints } from './offeredComplaints';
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
      <ChoiceSearch text={search} onChangeText={setSearch} placeholder="Search or describe complaint..." />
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
  const described = search.trim();
  const isNamed = catalogue.data?.some(({ label }) => label.toLowerCase() === described.toLowerCase());
  const ownWords =
    described !== '' && !isNamed ? <OwnWords text={described} onChoose={onChoose} /> : undefined;
  const offered =
    catalogue.data &&
    offeredComplaints(catalogue.data, search, { recent: recent.data ?? [], frequent: frequent.data ?? [] });
  return (
    <ChoiceList
      {...catalogue}
      data={offered}
      keyOf={({ heading, id }) => `${heading} ${id}`}
      headingOf={({ heading }) => heading}
      choiceOf={({ label }) => ({ title: label })}
      isChosen={({ label }) => label === chosen}
      onChoose={({ label }) => onChoose(label)}
      empty={<EmptyState icon="search" title="No complaints match your search" />}
      footer={offered?.length ? ownWords : undefined}
    >
      {offered?.length ? undefined : ownWords}
    </ChoiceList>
  );
}

/** A patient can be charted whose complaint nobody has listed, and before the list could be read. */
const OwnWords = ({ text, onChoose }: { text: string; onChoose: (complaint: string) => void }) => (
  <ChoiceCard title={`Use “${text}”`} icon="pencil" isChosen={false} onPress={() => onChoose(text)} />
);
