import type { TransportDetails } from '@/api/charts/rules/closeOut';
import { FieldFrame } from '@/components/fields/FieldFrame';
import { FormField } from '@/components/fields/FormField';
import { Segments } from '@/components/fields/Segments';
import { FormColumns } from '@/components/screen/Columns';

interface TransportFieldsProps {
  details: TransportDetails;
  change: (changes: Partial<TransportDetails>) => void;
}

/** Who takes the patient where. */
export function TransportFields({ details, change }: TransportFieldsProps) {
  return (
    <FormColumns>
      <LevelOfCare value={details.transportLevel} onChoose={(transportLevel) => change({ transportLevel })} />
      <FormField
        label="Transport Agency"
        placeholder="e.g. County EMS"
        value={details.transportAgency}
        onChangeText={(transportAgency) => change({ transportAgency })}
        style={TALL}
      />
      <FormField
        label="Transport Unit"
        placeholder="e.g. Medic 12"
        value={details.transportUnit}
        onChangeText={(transportUnit) => change({ transportUnit })}
        style={TALL}
      />
      <FormField
        label="Destination Hospital"
        placeholder="e.g. Regional Medical Center"
        value={details.destination}
        onChangeText={(destination) => change({ destination })}
        style={TALL}
      />
    </FormColumns>
  );
}

const TALL = { minHeight: 56 };

const LEVELS = [
  { key: 'als', label: 'ALS' },
  { key: 'bls', label: 'BLS' },
] as const;

const LevelOfCare = ({ value, onChoose }: { value: string; onChoose: (level: string) => void }) => (
  <FieldFrame label="Level of Care">
    <Segments
      label="Level of Care"
      size="large"
      color="primary"
      options={LEVELS}
      value={value}
      onChange={onChoose}
    />
  </FieldFrame>
);
