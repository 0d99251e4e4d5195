import type { ChannelPrefs, Medium } from '../../../api/notifications/preferences';
import { Column, Row } from '../../../components/Box';
import { Icon, type IconName } from '../../../components/Icon';
import { RowContent } from '../../../components/ListRow';
import { Text } from '../../../components/Text';
import { Touchable } from '../../../components/Touchable';
import { colors } from '../../../theme/tokens';

const MEDIA: { medium: Medium; label: string }[] = [
  { medium: 'in_app', label: 'In-app' },
  { medium: 'push', label: 'Push' },
  { medium: 'email', label: 'Email' },
];

interface OutcomeRowProps {
  icon: IconName;
  title: string;
  subtitle: string;
  value: ChannelPrefs[keyof ChannelPrefs];
  onChange: (value: ChannelPrefs[keyof ChannelPrefs]) => void;
}

/** By which media one hears of what became of a shift. */
export function OutcomeRow({ icon, title, subtitle, value, onChange }: OutcomeRowProps) {
  return (
    <Column style={{ paddingBottom: 8 }}>
      <RowContent icon={icon} iconColor={colors.hvRed} title={title} subtitle={subtitle} />
      <Row wrap style={{ columnGap: 8, paddingLeft: 64, paddingRight: 16 }}>
        {MEDIA.map(({ medium, label }) => (
          <Chip
            key={medium}
            label={label}
            about={title}
            isOn={value[medium]}
            onPress={() => onChange({ ...value, [medium]: !value[medium] })}
          />
        ))}
      </Row>
    </Column>
  );
}

interface ChipProps {
  label: string;
  about: string;
  isOn: boolean;
  onPress: () => void;
}

function Chip({ label, about, isOn, onPress }: ChipProps) {
  const ink = isOn ? 'primaryContrast' : 'textSecondary';
  return (
    <Touchable accessibilityLabel={`${label} ${isOn ? 'on' : 'off'} for ${about}`} onPress={onPress}>
      <Row
        gap="xs"
        background={isOn ? 'primary' : 'surface'}
        border={isOn ? 'primary' : 'inputBorder'}
        style={{ minHeight: 34, borderRadius: 99, paddingHorizontal: 12 }}
      >
        <Icon name={isOn ? 'checkmark' : 'close'} size={14} color={ink} />
        <Text size="note" weight="semiBold" color={ink}>
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}
