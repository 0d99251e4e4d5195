import { useState } from 'react';

import { Column } from '../../components/Box';
import { DropdownField } from '../../components/DropdownField';
import { EditableRow } from '../../components/EditableRow';
import { FormField } from '../../components/FormField';
import { SectionCard } from '../../components/SectionCard';
import { SegmentedControl } from '../../components/SegmentedControl';
import { TabSelector } from '../../components/TabSelector';
import { Example } from './Example';

const ROLES = ['EMT', 'Paramedic', 'Registered nurse', 'Emergency physician'].map(asOption);
const STATIONS = Array.from({ length: 60 }, (_, index) => asOption(`Station ${index + 1}`));
const LONG_NOTE =
  'Patient found seated at section 114. Alert and oriented, complains of dizziness after two hours in the sun. ' +
  'Water given, moved to shade, vitals taken twice within ten minutes.';

export function FieldsPage() {
  return (
    <>
      <Example name="SectionCard, FormField, DropdownField">
        <Form />
      </Example>
      <Example name="EditableRow">
        <Column>
          <EditableRow icon="call-outline" label="Phone" value="(555) 014-2231" onPress={ignore} />
          <EditableRow icon="document-text-outline" label="Narrative" value={LONG_NOTE} onPress={ignore} />
          <EditableRow label="Allergies" placeholder="None recorded" onPress={ignore} />
          <EditableRow label="Nickname" borderless onPress={ignore} />
          <EditableRow label="Employee number" value="0042" disabled onPress={ignore} />
        </Column>
      </Example>
      <Example name="SegmentedControl">
        <Choices />
      </Example>
      <Example name="TabSelector">
        <Tabs />
      </Example>
    </>
  );
}

function Form() {
  const [name, setName] = useState('Dana Whitfield');
  const [role, setRole] = useState('Paramedic');
  const [station, setStation] = useState<string | null>(null);
  return (
    <SectionCard title="Crew member" subtitle="What others see when they are on shift together.">
      <FormField label="Name" value={name} onChangeText={setName} />
      <FormField label="E-mail" placeholder="name@example.com" keyboardType="email-address" />
      <FormField
        label="Badge number"
        defaultValue="12"
        helperText="A badge number has six digits."
        helperTextColor="destructive"
      />
      <FormField label="Notes" multiline defaultValue={LONG_NOTE} helperText="Only leads read these." />
      <FormField label="Division" value="Northeast" disabled />
      <DropdownField label="Role" options={ROLES} value={role} onValueChange={setRole} />
      <DropdownField
        label="Station"
        optionalLabel
        options={STATIONS}
        value={station}
        onValueChange={setStation}
        helperText="Where the shift starts."
      />
      <DropdownField label="Vehicle" options={[]} disabled onValueChange={ignore} />
    </SectionCard>
  );
}

function Choices() {
  const [triage, setTriage] = useState('Yellow');
  const [sex, setSex] = useState('');
  return (
    <Column gap="md">
      <SegmentedControl
        label="Triage"
        options={['Green', 'Yellow', 'Red', 'Black']}
        value={triage}
        onChange={setTriage}
      />
      <SegmentedControl
        label="Consent"
        options={['yes', 'no']}
        displayLabels={['Given', 'Refused']}
        value={sex}
        onChange={setSex}
      />
    </Column>
  );
}

function Tabs() {
  const [tab, setTab] = useState('open');
  const tabs = [
    { key: 'open', label: 'Open' },
    { key: 'mine', label: 'My responses' },
    { key: 'past', label: 'Past' },
  ];
  return <TabSelector tabs={tabs} activeTab={tab} onTabPress={setTab} alertTabs={new Set(['mine'])} />;
}

function asOption(text: string) {
  return { value: text, label: text };
}

function ignore() {}
