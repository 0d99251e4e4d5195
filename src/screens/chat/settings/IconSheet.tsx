import { ScrollView } from 'react-native';

import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { RisingSheet } from '@/components/overlays/RisingSheet';
import { radii, spacing } from '@/theme/tokens';

import { CHANNEL_ICONS } from './channelIcons';

const IN_A_ROW = 6;

interface IconSheetProps {
  isOpen: boolean;
  current: string | null;
  onClose: () => void;
  onPick: (icon: string) => void;
}

export function IconSheet({ isOpen, current, onClose, onPick }: IconSheetProps) {
  const chosen = useColor('primary');
  return (
    <RisingSheet visible={isOpen} onClose={onClose}>
      <ScrollView contentContainerStyle={{ padding: spacing.md, gap: spacing.md }}>
        <Text size="title" weight="semiBold" align="center" heading={1}>
          Choose Channel Icon
        </Text>
        <Row wrap role="radiogroup" aria-label="Icons">
          {CHANNEL_ICONS.map((icon) => {
            const isChosen = icon === current;
            return (
              <Touchable
                key={icon}
                accessibilityRole="radio"
                accessibilityLabel={icon.replace('-', ' ')}
                aria-checked={isChosen}
                onPress={() => onPick(icon)}
                style={[
                  { width: `${100 / IN_A_ROW}%`, height: 52, borderRadius: radii.md, alignItems: 'center' },
                  isChosen && { backgroundColor: chosen },
                ]}
              >
                <Icon name={icon} size={26} color={isChosen ? 'primaryContrast' : 'iconPrimary'} />
              </Touchable>
            );
          })}
        </Row>
        <Button kind="secondary" label="Cancel" onPress={onClose} />
      </ScrollView>
    </RisingSheet>
  );
}
