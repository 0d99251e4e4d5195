import { ScrollView } from 'react-native';

import type { MedicalFacility } from '@/api/facilities';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { OptionRow } from '@/components/lists/OptionRow';
import { PickerModal } from '@/components/overlays/PickerModal';

interface TentChooserProps {
  tents: MedicalFacility[];
  chosen: string | null;
  onChoose: (tent: string | null) => void;
  onClose: () => void;
}

export function TentChooser({ tents, chosen, onChoose, onClose }: TentChooserProps) {
  function choose(tent: string | null) {
    onChoose(tent);
    onClose();
  }
  return (
    <PickerModal visible onClose={onClose}>
      <Column pad="sm">
        <Text size="title" weight="semiBold" heading={1}>
          Filter by Tent
        </Text>
      </Column>
      <ScrollView role="radiogroup" style={{ flexGrow: 0 }}>
        <OptionRow label="All Tents" selected={!chosen} onPress={() => choose(null)} />
        {tents.map(({ id, facilityName }) => (
          <OptionRow key={id} label={facilityName} selected={id === chosen} onPress={() => choose(id)} />
        ))}
      </ScrollView>
    </PickerModal>
  );
}
