/*
 * Reminds the crew to take vital signs, with one button that opens the form for them and one that
 * dismisses the reminder. `useVitalReminder` decides from the vitals and the chart when it is due
 * and supplies the minutes, and this component only words and draws it. It keeps no state, so
 * dismissing works through the hook as well.
 */
import { useNavigation } from '@react-navigation/native';
import type { ViewStyle } from 'react-native';

import { Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useVitalReminder } from '@/contexts/charts/useVitalReminder';
import { radii, spacing } from '@/theme/tokens';

/** Asks for the first vital signs, and for the next when the last are a while ago. */
export function RecheckBanner() {
  const { navigate } = useNavigation();
  const { chart, vitals } = useChart();
  // `minutesSinceLastVital` is null if no vitals have been taken, and then `minutesWithout` fills
  // the text: null and 20 give "It's been 20 min since intake". The check is for null, so 0 still
  // counts as a measurement.
  const { minutesSinceLastVital, minutesWithout, shouldRemind, dismissReminder } = useVitalReminder(
    vitals,
    chart,
  );
  // The button's style needs the actual color, whereas the card and the icon take the name.
  const alert = useColor('alert');
  // The hooks above have to run on each render, so this return can't move ahead of them.
  if (!chart || !shouldRemind) return null;
  // The text and the buttons each ask for a width of 270. If the card has less than 540 plus the
  // gap inside, the buttons wrap below the text, and both then grow to the full width.
  return (
    <Card isRow wrap role="status" tone="alert" gap="md">
      <Row gap="sm" style={BESIDE}>
        <Icon name="time-outline" size={24} color="alert" />
        <Text fill weight="medium">
          {minutesSinceLastVital === null
            ? `It's been ${minutesWithout} min since intake — no vitals yet.`
            : `It's been ${minutesSinceLastVital} min since the last vitals — time for a recheck?`}
        </Text>
      </Row>
      <Row wrap gap="sm" style={BESIDE}>
        <Touchable
          onPress={() => navigate('AddVital', { chartId: chart.id })}
          style={{
            flexGrow: 1,
            minHeight: 56,
            paddingHorizontal: spacing.md,
            borderRadius: radii.md,
            backgroundColor: alert,
          }}
        >
          <Row gap="sm" justify="center">
            <Icon name="pulse" color="#000000" />
            <Text shrink size="action" weight="semiBold" color="#000000">
              Take Vitals
            </Text>
          </Row>
        </Touchable>
        <Touchable onPress={dismissReminder} style={{ minHeight: 56, paddingHorizontal: spacing.md }}>
          <Text weight="semiBold" color="textSecondary">
            Dismiss
          </Text>
        </Touchable>
      </Row>
    </Card>
  );
}

/** The buttons stand beside the text if both fit. */
const BESIDE: ViewStyle = { flexGrow: 1, flexBasis: 270 };
