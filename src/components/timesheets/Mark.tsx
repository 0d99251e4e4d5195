import { StyleSheet } from 'react-native';

import { useAppSettings } from '@/theme/AppSettings';
import { readableInk, TEXT_CONTRAST } from '@/theme/ink';
import { tint } from '@/theme/tint';

import { Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import type { ColorValue } from '../basics/useColor';
import { flagLooksOf, statusLookOf } from './statusLooks';

interface MarkProps {
  label: string;
  /** The same in both modes; the words are made lighter or darker where they wouldn't read well. */
  color: string;
  /** Without one a tint of the colour. */
  ground?: ColorValue;
  icon?: IconName;
  isFramed?: boolean;
}

/** A word or two about a timesheet, in a colour that stands for it. */
export function Mark({ label, color, ground = tint(color, '22'), icon, isFramed }: MarkProps) {
  const ink = useMarkInk(color);
  return (
    <Row
      gap={3}
      background={ground}
      style={[styles.mark, isFramed && { borderWidth: StyleSheet.hairlineWidth, borderColor: ink }]}
    >
      {icon && <Icon name={icon} size={11} color={ink} />}
      <Text shrink size={isFramed ? 'tiny' : 'caption'} weight="bold" color={ink}>
        {label}
      </Text>
    </Row>
  );
}

export function StatusBadge({ status }: { status: string }) {
  return <Mark {...statusLookOf(status)} />;
}

interface FlagChipsProps {
  flags: readonly string[];
  /** Only these. */
  only?: readonly string[];
}

export function FlagChips({ flags, only = flags }: FlagChipsProps) {
  return flagLooksOf(flags)
    .filter(({ flag }) => only.includes(flag))
    .map(({ flag, ...look }) => <Mark key={flag} {...look} isFramed />);
}

export function useMarkInk(color: string): `#${string}` {
  const { background, surface, card } = useAppSettings().theme;
  return readableInk(color, [background, surface, card], TEXT_CONTRAST) as `#${string}`;
}

const styles = StyleSheet.create({
  mark: { flexShrink: 1, paddingHorizontal: 6, paddingVertical: 2, borderRadius: 6 },
});
