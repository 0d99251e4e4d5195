import { ScrollView } from 'react-native';

import { ADMIN_CATEGORIES } from '@/api/timesheets/adminCategories';
import { colors } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Button } from '../basics/Button';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { RowGroup } from '../lists/RowGroup';
import { RisingSheet } from '../overlays/RisingSheet';
import { SheetRow } from './SheetRow';

interface CategorySheetProps {
  visible: boolean;
  title?: string;
  /** The chosen category's label. */
  current: string | null;
  onClose: () => void;
  onSelect: (label: string) => void;
}

/** Asks which kind of office work it was. */
export function CategorySheet({
  visible,
  title = 'Select Category',
  current,
  onClose,
  onSelect,
}: CategorySheetProps) {
  return (
    <RisingSheet visible={visible} onClose={onClose}>
      <Text size="title" weight="bold" heading={1} style={{ paddingHorizontal: 16, paddingBottom: 12 }}>
        {title}
      </Text>
      <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ paddingHorizontal: 16 }}>
        <RowGroup>
          {ADMIN_CATEGORIES.map(({ id, icon, label }) => (
            <SheetRow
              key={id}
              icon={icon}
              iconColor={label === current ? colors.hvRed : 'iconSecondary'}
              title={label}
              says={label === current ? `${label}, selected` : label}
              right={label === current && <Icon name="checkmark" color={colors.hvRed} />}
              onPress={() => {
                onSelect(label);
                onClose();
              }}
            />
          ))}
        </RowGroup>
      </ScrollView>
      <Column pad="md">
        <Button kind="plain" label="Cancel" onPress={onClose} />
      </Column>
    </RisingSheet>
  );
}
