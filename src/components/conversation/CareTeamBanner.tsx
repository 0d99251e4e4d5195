import { useNavigation } from '@react-navigation/native';

import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Column, Disc, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';

interface CareTeamBannerProps {
  chartId: string;
  patientInitials?: string;
  patientAge?: number | null;
  patientSex?: string;
  chiefComplaint?: string;
}

/** Names the patient whom a care team looks after. A tap opens the patient's chart. */
export function CareTeamBanner({
  chartId,
  patientInitials,
  patientAge,
  patientSex,
  chiefComplaint,
}: CareTeamBannerProps) {
  const navigation = useNavigation();
  const initials = patientInitials || '??';
  const sex = patientSex && patientSex !== 'Unknown' ? patientSex[0]!.toUpperCase() : null;
  const demographics = [sex, patientAge].filter((part) => part !== null && part !== undefined).join('/');
  return (
    <Touchable
      onPress={() => navigation.navigate('ChartDetail', { chartId })}
      style={{ borderBottomWidth: 1, borderBottomColor: useColor('divider') }}
    >
      <Row gap={12} padX="md" padY="sm" background="surface">
        <Disc aria-hidden size={40} background={tint(colors.hvRed, '22')}>
          <Text size="note" weight="bold" color={colors.hvRed} maxFontSizeMultiplier={1}>
            {initials}
          </Text>
        </Disc>
        <Column fill>
          <Text weight="semiBold">
            {initials}
            {demographics ? (
              <Text size="note" color="textMuted">
                {`  ${demographics}`}
              </Text>
            ) : null}
          </Text>
          <Text size="label" color="textSecondary" numberOfLines={1}>
            {chiefComplaint || 'No chief complaint'}
          </Text>
        </Column>
        <Icon name="chevron-forward" color="textMuted" />
      </Row>
    </Touchable>
  );
}
