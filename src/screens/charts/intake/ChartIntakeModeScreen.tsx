import { findUncharted, unchartedOf } from '@/api/charts/uncharted';
import { Column, Row } from '@/components/basics/Box';
import type { IconName } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import type { ColorValue } from '@/components/basics/useColor';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useFoundDrafts } from '@/contexts/data/useFoundDrafts';
import type { ScreenProps } from '@/lib/navigation/routes';
import { colors, spacing } from '@/theme/tokens';

import type { ChartRoutes } from '../routes';

/** Asks how much there is to chart. */
export function ChartIntakeModeScreen({ route, navigation }: ScreenProps<ChartRoutes, 'ChartIntakeMode'>) {
  const [uncharted] = useFoundDrafts(findUncharted, []);
  const countIn = (form: 'intake' | 'fast-track') =>
    uncharted.filter(({ key }) => key.startsWith(unchartedOf(form, route.params))).length;
  return (
    <Screen header={<ScreenHeader title="New Patient" onClose={navigation.goBack} />}>
      <Column gap="md" justify="center" style={{ flexGrow: 1 }}>
        <ModeCard
          title="Fast Track"
          subtitle="Minor / first-aid, alert & capable"
          icon="flash"
          color="success"
          waiting={countIn('fast-track')}
          onPress={() => navigation.replace('FastTrackQuickEntry', route.params)}
        />
        <ModeCard
          title="Full Chart"
          subtitle="Full assessment & workflow"
          icon="document-text"
          color={colors.hvRed}
          waiting={countIn('intake')}
          onPress={() => navigation.replace('CreatePatientWizard', route.params)}
        />
      </Column>
    </Screen>
  );
}

interface ModeCardProps {
  title: string;
  subtitle: string;
  icon: IconName;
  color: ColorValue;
  /** How many patients' entries wait on this phone. */
  waiting: number;
  onPress: () => void;
}

function ModeCard({ title, subtitle, icon, color, waiting, onPress }: ModeCardProps) {
  return (
    <TouchableCard onPress={onPress} style={{ minHeight: 140, padding: spacing.lg }}>
      <Row gap="md">
        <IconDisc icon={icon} color={color} size={56} />
        <Column fill gap="xs">
          <Text size="headline" weight="bold">
            {title}
          </Text>
          <Text size="action" color="textSecondary">
            {subtitle}
          </Text>
          {waiting > 0 && (
            <Text weight="semiBold" color="alert">
              {waiting === 1 ? '1 patient not charted yet' : `${waiting} patients not charted yet`}
            </Text>
          )}
        </Column>
      </Row>
    </TouchableCard>
  );
}
