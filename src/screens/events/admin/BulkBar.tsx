import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { WholeWords } from '@/components/basics/WholeWords';
import { tint } from '@/theme/tint';
import { colors, radii } from '@/theme/tokens';

import type { useBulkActions } from './useBulkActions';

/** What to do with the selected shifts. */
export function BulkBar({ isReady, publish, unpublish, duplicate }: ReturnType<typeof useBulkActions>) {
  return (
    <Row gap="sm" align="stretch">
      <Action
        icon="megaphone-outline"
        label="Publish"
        color="success"
        disabled={!isReady}
        onPress={publish}
      />
      <Action
        icon="eye-off-outline"
        label="Unpublish"
        color="iconSecondary"
        disabled={!isReady}
        onPress={unpublish}
      />
      <Action
        icon="copy-outline"
        label="Duplicate"
        color={colors.hvBlue}
        disabled={!isReady}
        onPress={duplicate}
      />
    </Row>
  );
}

interface ActionProps {
  icon: IconName;
  label: string;
  color: ColorValue;
  disabled: boolean;
  onPress: () => void;
}

function Action({ icon, label, color, disabled, onPress }: ActionProps) {
  const backgroundColor = tint(useColor(color), '22');
  return (
    <Touchable
      disabled={disabled}
      disabledOpacity={0.5}
      onPress={onPress}
      style={{ flex: 1, minHeight: 56, borderRadius: radii.md, backgroundColor }}
    >
      <Column center gap={2} padX="xs">
        <Icon name={icon} size={22} color={color} />
        <WholeWords
          size="label"
          least="tiny"
          weight="semiBold"
          align="center"
          style={{ alignSelf: 'stretch' }}
        >
          {label}
        </WholeWords>
      </Column>
    </Touchable>
  );
}
