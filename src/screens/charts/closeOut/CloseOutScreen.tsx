import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';

import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useChart } from '@/contexts/charts/ChartProvider';

interface CloseOutScreenProps {
  title: string;
  footer?: ReactNode;
  children: ReactNode;
}

/** The frame of the screens that record where a patient goes. */
export function CloseOutScreen({ title, footer, children }: CloseOutScreenProps) {
  const { goBack } = useNavigation();
  const { chart, oldSince } = useChart();
  const header = <ScreenHeader title={title} subtitle={chart?.patientRecord} onBack={goBack} />;
  return (
    <Screen oldSince={oldSince} header={header} footer={footer}>
      <CompletedLine />
      {children}
    </Screen>
  );
}

/** Tells that the chart is completed, and so can't be changed. */
export function CompletedLine() {
  const { isCompleted } = useChart();
  if (!isCompleted) return null;
  return (
    <Card isRow aria-live="polite" gap="sm">
      <Icon name="lock-closed" color="success" />
      <Text fill weight="medium">
        This chart is completed. Re-open it to change it.
      </Text>
    </Card>
  );
}
