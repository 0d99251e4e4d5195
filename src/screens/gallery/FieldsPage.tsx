import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { Column } from '../../components/basics/Box';
import { Button } from '../../components/basics/Button';
import { searchResult, type SearchPickerItem } from '../../components/editors/searchResult';
import { signatureResult } from '../../components/editors/signatureResult';
import { useEditedField, useEditedRecord } from '../../components/editors/useEditedField';
import { DropdownField } from '../../components/fields/DropdownField';
import { EditableRow } from '../../components/fields/EditableRow';
import { FormField } from '../../components/fields/FormField';
import { PasswordField } from '../../components/fields/PasswordField';
import { SegmentedControl } from '../../components/fields/SegmentedControl';
import { SectionCard } from '../../components/screen/SectionCard';
import { SignatureDisplay } from '../../components/signature/SignatureDisplay';
import { TabSelector } from '../../components/screen/TabSelector';
import { Example, ignore } from './Example';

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
      <Example name="EditableRow, with the editors that it opens">
        <Rows />
      </Example>
      <Example name="SignatureDisplay">
        <Witness />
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
      <PasswordField label="Password" placeholder="Your password" />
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

function Rows() {
  const { navigate } = useNavigation();
  const [phone, setPhone] = useState('(555) 014-2231');
  const [narrative, setNarrative] = useState(LONG_NOTE);
  useEditedField('phone', setPhone);
  useEditedField('narrative', setNarrative);
  const [state, setState] = useState<SearchPickerItem | null>(null);
  useEditedRecord('state', setState, searchResult);

  function editPhone() {
    navigate('TextEditor', {
      title: 'Phone',
      fieldKey: 'phone',
      initialValue: phone,
      multiline: false,
      keyboardType: 'phone-pad',
    });
  }
  function editNarrative() {
    navigate('TextEditor', {
      title: 'Narrative',
      fieldKey: 'narrative',
      initialValue: narrative,
      placeholder: 'What happened',
      maxLength: 500,
    });
  }
  function pickState() {
    navigate('SearchPicker', { title: 'Home state', searchType: 'state', fieldKey: 'state' });
  }
  return (
    <Column>
      <EditableRow icon="call-outline" label="Phone" value={phone} onPress={editPhone} />
      <EditableRow icon="document-text-outline" label="Narrative" value={narrative} onPress={editNarrative} />
      <EditableRow icon="map-outline" label="Home state" value={state?.name} onPress={pickState} />
      <EditableRow label="Allergies" placeholder="None recorded" onPress={ignore} />
      <EditableRow label="Nickname" borderless onPress={ignore} />
      <EditableRow label="Employee number" value="0042" disabled onPress={ignore} />
    </Column>
  );
}

function Witness() {
  const { navigate } = useNavigation();
  const [signature, setSignature] = useState('');
  useEditedField('witness', setSignature, signatureResult);
  const sign = () => navigate('SignatureScreen', { title: 'Witness', fieldKey: 'witness' });
  return (
    <Column gap="sm">
      <SignatureDisplay data={signature} />
      <Button kind="secondary" icon="pencil" label="Sign" onPress={sign} />
    </Column>
  );
}

function Choices() {
  const [triage, setTriage] = useState('Yellow');
  const [consent, setConsent] = useState('');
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
        value={consent}
        onChange={setConsent}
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
