/*
 * Shows the inputs that depend on the kind of treatment, picked by the entry's `treatmentType`.
 * The entry belongs to the caller: the inputs here read their values from it and send edits back
 * as partial changes, so an edit appears only once the caller passes in an updated entry. The one
 * piece of local state is whether the body map is open over the IV fields.
 */
import { useState } from 'react';

import { MedAutocomplete } from '@/components/charts/MedAutocomplete';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { FormField } from '@/components/fields/FormField';
import type { FieldErrorProps } from '@/components/fields/useFieldErrors';
import { SheetModal } from '@/components/overlays/SheetModal';
import { FormColumns } from '@/components/screen/Columns';
import { tint } from '@/theme/tint';
import { colors, radii } from '@/theme/tokens';

import { BodyMap } from './bodyMap/BodyMap';
import { MedicationSection } from './MedicationSection';
import type { TreatmentEntry } from './treatmentEntry';

const IV_GAUGES = ['14g', '16g', '18g', '20g', '22g'];
/**
 * These chips are shortcuts, not the full range of `ivSite`. The body map writes its own labels
 * into the same field, so "Left Forearm" from the map matches a chip, while "Left Bicep" matches
 * none.
 */
const IV_SITES = [
  'Left AC',
  'Right AC',
  'Left Forearm',
  'Right Forearm',
  'Left Hand',
  'Right Hand',
  'Left Wrist',
  'Right Wrist',
  'EJ',
];
const OXYGEN_DEVICES = ['Nasal Cannula', 'Simple Mask', 'NRB', 'BVM', 'CPAP', 'High Flow'];

export interface TypeFieldsProps {
  entry: TreatmentEntry;
  /**
   * Gets only the fields that were edited. The caller has to merge them into the entry and leave
   * the others as they are.
   */
  change: (changes: Partial<TreatmentEntry>) => void;
  /** What is wrong with a field, for its input. */
  errorOf: (name: 'medName' | 'oxygenLpm' | 'sutureCount') => FieldErrorProps;
}

/** The fields that only this type of treatment has. */
export function TypeFields(props: TypeFieldsProps) {
  // The cases are the stored keys of the types. A type without a case here has no fields of its
  // own and renders nothing.
  switch (props.entry.treatmentType) {
    case 'iv_inserted':
      return <IvFields {...props} />;
    case 'medication':
      return <MedicationSection {...props} />;
    case 'otc':
      return <OtcFields {...props} />;
    case 'oxygen':
      return <OxygenFields {...props} />;
    case 'suture':
      return <SutureFields {...props} />;
    default:
      return null;
  }
}

/**
 * Chips and body map are two ways to fill the same `ivSite`. Only the map also gives coordinates,
 * so a chip resets them to null.
 */
function IvFields({ entry, change }: TypeFieldsProps) {
  const [isMapOpen, setMapOpen] = useState(false);
  const closeMap = () => setMapOpen(false);
  return (
    <Column gap="md" padY="sm">
      <ChipSelect
        label="Gauge"
        options={IV_GAUGES}
        value={entry.ivGauge}
        onChange={(ivGauge) => change({ ivGauge })}
      />
      <ChipSelect
        label="Site"
        options={IV_SITES}
        value={entry.ivSite}
        // The place that was chosen on the body map no longer fits the site.
        onChange={(ivSite) => change({ ivSite, ivBodyCoords: null })}
      />
      <MapButton site={entry.ivSite} onPress={() => setMapOpen(true)} />
      <SheetModal visible={isMapOpen} onRequestClose={closeMap}>
        <BodyMap
          mode="iv"
          onIVPlaced={(site) => {
            // Name and coordinates go out in one change so that they can't disagree. A tap on a
            // part stores its label, such as "Left Bicep"; the general choice has no part, so the
            // region's label "Left Upper Arm" is stored instead.
            change({ ivSite: site.subRegionLabel ?? site.regionLabel, ivBodyCoords: site });
            // The map only resets its own choice after a placement, so the sheet has to be closed
            // here.
            closeMap();
          }}
          onClose={closeMap}
        />
      </SheetModal>
    </Column>
  );
}

/**
 * Shows `ivSite` wherever it came from, so a site chosen by chip appears here too. An empty site
 * gives the prompt instead.
 */
function MapButton({ site, onPress }: { site: string; onPress: () => void }) {
  return (
    <Touchable
      onPress={onPress}
      style={{
        minHeight: 56,
        padding: 12,
        borderWidth: 1,
        borderRadius: radii.md,
        borderColor: colors.hvBlue,
        backgroundColor: tint(colors.hvBlue, '18'),
      }}
    >
      <Row gap="sm" justify="center">
        <Icon name="body-outline" size={24} color={colors.hvBlue} />
        <Text shrink size="action" weight="semiBold" color={colors.hvBlue}>
          {site ? `Selected: ${site}` : 'Select on Body Map'}
        </Text>
      </Row>
    </Touchable>
  );
}

/**
 * Typing and picking a suggestion both end in `otcName`. Of a picked medication only the name is
 * kept, so the dose still has to be entered by hand.
 */
function OtcFields({ entry, change }: TypeFieldsProps) {
  return (
    <Column gap="md">
      <MedAutocomplete
        label="OTC Medication"
        allowedTypes={['otc']}
        value={entry.otcName}
        onChange={(otcName) => change({ otcName })}
        onSelect={({ name }) => change({ otcName: name })}
      />
      <TextEditorRow
        label="Dose"
        icon="flask-outline"
        placeholder="Tap to enter dose..."
        title="OTC Dose"
        editorPlaceholder="e.g. 400 mg"
        fieldKey="otcDose"
        value={entry.otcDose}
        onEdited={(otcDose) => change({ otcDose })}
      />
    </Column>
  );
}

/**
 * The flow rate stays the text that was typed. `inputMode` only asks for a fitting keyboard and
 * rejects nothing, so a bad value is reported through `errorOf`.
 */
function OxygenFields({ entry, change, errorOf }: TypeFieldsProps) {
  return (
    <Column gap="lg" padY="sm">
      <FormField
        label="Flow Rate"
        placeholder="LPM"
        inputMode="decimal"
        value={entry.oxygenLpm}
        onChangeText={(oxygenLpm) => change({ oxygenLpm })}
        {...errorOf('oxygenLpm')}
      />
      <ChipSelect
        label="Device"
        options={OXYGEN_DEVICES}
        value={entry.oxygenDevice}
        onChange={(oxygenDevice) => change({ oxygenDevice })}
      />
    </Column>
  );
}

/**
 * `maxLength` keeps the count to three characters, so 999 is the highest number that fits, but it
 * doesn't ensure digits. The location has no error props, as `errorOf` knows no such name.
 */
function SutureFields({ entry, change, errorOf }: TypeFieldsProps) {
  return (
    <FormColumns>
      <FormField
        label="Count"
        placeholder="# sutures"
        inputMode="numeric"
        maxLength={3}
        value={entry.sutureCount}
        onChangeText={(sutureCount) => change({ sutureCount })}
        {...errorOf('sutureCount')}
      />
      <FormField
        label="Location"
        placeholder="e.g. Left chin"
        value={entry.sutureLocation}
        onChangeText={(sutureLocation) => change({ sutureLocation })}
      />
    </FormColumns>
  );
}
