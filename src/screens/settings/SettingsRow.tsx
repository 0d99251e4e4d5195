import { ListRow, type ListRowProps } from '@/components/lists/ListRow';
import { SwitchRow, type SwitchRowProps } from '@/components/lists/SwitchRow';
import { Text } from '@/components/basics/Text';
import { colors } from '@/theme/tokens';

interface SettingsRowProps extends Omit<ListRowProps, 'iconColor'> {
  /** For versions and the like, which people compare letter by letter. */
  valueMonospace?: boolean;
}

/** A row of the settings, with an icon in the firm's red. */
export function SettingsRow({ value, valueMonospace = false, ...row }: SettingsRowProps) {
  if (!valueMonospace) return <ListRow {...row} iconColor={colors.hvRed} value={value} />;
  return (
    <ListRow
      {...row}
      iconColor={colors.hvRed}
      badge={
        <Text color="textQuiet" style={{ fontFamily: 'monospace' }}>
          {value}
        </Text>
      }
    />
  );
}

export function SettingsSwitchRow(row: Omit<SwitchRowProps, 'iconColor'>) {
  return <SwitchRow {...row} iconColor={colors.hvRed} />;
}
