/*
 * Draws the form fields, editors and selectors as a gallery page that can be tried out. Each group
 * under `FieldsPage` keeps its values in its own component state and hands them to the fields with
 * a setter, so the groups don't affect each other. Saving stays on the page: `Rows` writes to its
 * own state, and `Form` just checks its fields. The option lists at the top are built once, when
 * the module loads.
 */
import { useState } from 'react';

import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { DateTimeRow } from '@/components/editors/DateTimeRow';
import { searchPicker, signaturePad } from '@/components/editors/pickers';
import type { SearchPickerItem } from '@/components/editors/searchResult';
import { usePicker } from '@/components/editors/usePicker';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { ChoicesField } from '@/components/fields/ChoicesField';
import { DropdownField } from '@/components/fields/DropdownField';
import { EditableRow } from '@/components/fields/EditableRow';
import { FormField } from '@/components/fields/FormField';
import { PasswordField } from '@/components/fields/PasswordField';
import { RecipientList } from '@/components/fields/RecipientList';
import { SegmentedControl } from '@/components/fields/SegmentedControl';
import { Segments } from '@/components/fields/Segments';
import { StarRating } from '@/components/fields/StarRating';
import { Stepper } from '@/components/fields/Stepper';
import { useFieldErrors } from '@/components/fields/useFieldErrors';
import { FormColumns } from '@/components/screen/Columns';
import { NoteBar } from '@/components/forms/NoteBar';
import { TextRow } from '@/components/forms/TextRow';
import { useForm } from '@/components/forms/useForm';
import { SectionCard } from '@/components/screen/SectionCard';
import { SignatureDisplay } from '@/components/signature/SignatureDisplay';
import { TabSelector } from '@/components/screen/TabSelector';
import { formatDateTime24WithTz } from '@/lib/time/time24';

import { Example, ignore } from './Example';

/**
 * `asOption` is declared at the end, which works because function declarations are hoisted. As a
 * `const` arrow function it would not be set yet when these lines run, and loading the module
 * would throw.
 */
const ROLES = ['EMT', 'Paramedic', 'Registered nurse', 'Emergency physician'].map(asOption);
const DAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'].map(asOption);
/**
 * Index 0 becomes “Station 1” and index 59 “Station 60”, which makes a long list to compare with
 * the four roles.
 */
const STATIONS = Array.from({ length: 60 }, (_, index) => asOption(`Station ${index + 1}`));
const NEW_YORK = 'America/New_York';
const LONG_NOTE =
  'Patient found seated at section 114. Alert and oriented, complains of dizziness after two hours in the sun. ' +
  'Water given, moved to shade, vitals taken twice within ten minutes.';

export function FieldsPage() {
  return (
    <>
      <Example name="RecipientList">
        <Recipients />
      </Example>
      <Example name="SectionCard, FormColumns, FormField, DropdownField, ChoicesField">
        <Form />
      </Example>
      <Example name="useForm, TextRow, EditableRow, with the editors that they open">
        <Rows />
      </Example>
      <Example name="NoteBar">
        <NoteBar
          placeholder="Add a note…"
          sendLabel="Send the note"
          draftKey="gallery note"
          onSend={async () => {}}
        />
      </Example>
      <Example name="SignatureDisplay">
        <Witness />
      </Example>
      <Example name="SegmentedControl, Segments, ChipSelect, ChoiceCard, Stepper, StarRating">
        <Choices />
      </Example>
      <Example name="TabSelector">
        <Tabs />
      </Example>
    </>
  );
}

function Form() {
  const [name, setName] = useState('');
  const [badge, setBadge] = useState('12');
  const [role, setRole] = useState<string | null>(null);
  const [station, setStation] = useState<string | null>(null);
  const [days, setDays] = useState(['Fri', 'Sat']);
  // Each entry is a message while the field is wrong and false once it is fine. At the start all
  // three are wrong: the name is empty, `12` has two characters instead of six, and no role is
  // chosen. The name is trimmed first, so blanks alone don't count. `fields.of` hands each field
  // its part, and the Save button does no more than ask `areFine`.
  const fields = useFieldErrors({
    name: !name.trim() && 'Enter a name.',
    badge: badge.length !== 6 && 'A badge number has six digits.',
    role: !role && 'Choose a role.',
  });
  return (
    <SectionCard title="Crew member" subtitle="What others see when they are on shift together.">
      <FormColumns>
        <FormField label="Name" value={name} onChangeText={setName} {...fields.of('name')} />
        <FormField label="E-mail" placeholder="name@example.com" keyboardType="email-address" />
        <FormField label="Badge number" value={badge} onChangeText={setBadge} {...fields.of('badge')} />
        <PasswordField label="Password" placeholder="Your password" />
        <DropdownField
          label="Role"
          options={ROLES}
          value={role}
          onValueChange={setRole}
          {...fields.of('role')}
        />
        <DropdownField
          label="Station"
          optionalLabel
          options={STATIONS}
          value={station}
          onValueChange={setStation}
          helperText="Where the shift starts."
        />
        <ChoicesField label="Days" options={DAYS} values={days} onValuesChange={setDays} />
        <FormField label="Division" value="Northeast" disabled />
        <DropdownField label="Vehicle" options={[]} disabled onValueChange={ignore} />
      </FormColumns>
      <FormField label="Notes" multiline defaultValue={LONG_NOTE} helperText="Only leads read these." />
      <Button label="Save" onPress={() => fields.areFine()} />
    </SectionCard>
  );
}

function Rows() {
  // The record that the form edits. Saving merges the changed fields into it, so a save of just
  // the phone keeps the narrative, and the form gets the new record on the next render.
  const [person, setPerson] = useState({ phone: '(555) 014-2231', narrative: LONG_NOTE });
  const form = useForm(person, async (changes) => setPerson({ ...person, ...changes }));
  const [state, setState] = useState<SearchPickerItem | null>(null);
  const pickState = usePicker(searchPicker, 'state', setState);
  // Kept as the editor gives it and handed back as `openAt`, while the row shows it formatted for
  // the New York zone. Null skips the formatting, so an unset start passes no text.
  const [start, setStart] = useState<string | null>(null);

  return (
    <Column gap="sm">
      <TextRow
        form={form}
        name="phone"
        icon="call-outline"
        label="Phone"
        multiline={false}
        keyboardType="phone-pad"
      />
      <TextRow
        form={form}
        name="narrative"
        icon="document-text-outline"
        label="Narrative"
        editorPlaceholder="What happened"
        maxLength={500}
      />
      <Button label="Save" disabled={!form.canSave} onPress={() => void form.save()} />
      <DateTimeRow
        icon="time-outline"
        label="Starts"
        value={start && formatDateTime24WithTz(start, NEW_YORK)}
        title="Start Time"
        fieldKey="start"
        openAt={start}
        zone={NEW_YORK}
        onEdited={setStart}
      />
      <EditableRow
        icon="map-outline"
        label="Home state"
        value={state?.name}
        onPress={() => pickState({ title: 'Home state', searchType: 'state' })}
      />
      <EditableRow label="Allergies" placeholder="None recorded" error="Ask the patient." onPress={ignore} />
      <EditableRow label="Nickname" borderless onPress={ignore} />
      <EditableRow label="Employee number" value="0042" disabled onPress={ignore} />
    </Column>
  );
}

/**
 * The signature is an empty string until the pad hands one back through `setSignature`.
 * `SignatureDisplay` gets the empty string too, so its unsigned look can be seen first.
 */
function Witness() {
  const [signature, setSignature] = useState('');
  const sign = usePicker(signaturePad, 'witness', setSignature);
  return (
    <Column gap="sm">
      <SignatureDisplay data={signature} />
      <Button kind="secondary" icon="pencil" label="Sign" onPress={() => sign({ title: 'Witness' })} />
    </Column>
  );
}

/**
 * One list feeds both `Segments` and the choice cards. `key` is the stored size and also makes the
 * hint: `500` gives “500 ml”.
 */
const CUPS = [
  { key: '200', label: 'Cup' },
  { key: '500', label: 'Bottle' },
];

/**
 * `Segments` and the cards share `size`, so choosing “Bottle” in one marks it in the other too.
 * The other controls each have a state of their own.
 */
function Choices() {
  const [cups, setCups] = useState(1);
  const [triage, setTriage] = useState('Yellow');
  // Matches neither `yes` nor `no`, so the control starts with nothing chosen. The labels go with
  // the options by position, `yes` with “Given” and `no` with “Refused”, so both lists must keep
  // the same order and length.
  const [consent, setConsent] = useState('');
  const [route, setRoute] = useState('IV');
  const [size, setSize] = useState('200');
  const [stars, setStars] = useState(4);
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
      <Segments label="Size" options={CUPS} value={size} onChange={setSize} />
      <ChipSelect label="Route" options={['PO', 'IV', 'IM', 'IN']} value={route} onChange={setRoute} />
      {CUPS.map(({ key, label }) => (
        <ChoiceCard
          key={key}
          title={label}
          icon="water"
          hint={`${key} ml`}
          isChosen={key === size}
          onPress={() => setSize(key)}
        />
      ))}
      <Stepper label="Cups" display={String(cups)} value={cups} min={0} max={9} onChange={setCups} />
      <StarRating label="Shift" value={stars} onChange={setStars} />
    </Column>
  );
}

/**
 * The list is replaced as a whole by what `onChange` passes, starting from a single address.
 */
function Recipients() {
  const [addresses, setAddresses] = useState(['ops@sentrova.test']);
  return <RecipientList value={addresses} onChange={setAddresses} />;
}

/**
 * `tab` holds a key, not a label, so it has to be one of the keys below. `mine` is in `alertTabs`
 * while `open` is active, which shows the alert on a tab that isn't chosen.
 */
function Tabs() {
  const [tab, setTab] = useState('open');
  const tabs = [
    { key: 'open', label: 'Open' },
    { key: 'mine', label: 'My responses' },
    { key: 'past', label: 'Past' },
  ];
  return <TabSelector tabs={tabs} activeTab={tab} onTabPress={setTab} alertTabs={new Set(['mine'])} />;
}

/**
 * The text is both value and label, so what a field stores can be read as it is. Texts in one list
 * must differ, since the value alone tells the options apart.
 */
function asOption(text: string) {
  return { value: text, label: text };
}
