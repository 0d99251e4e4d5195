import { useSyncExternalStore } from 'react';
import { Modal, ScrollView, StyleSheet, View } from 'react-native';

import { useOpenLayer } from '@/contexts/shell/openLayers';
import {
  answerAlert,
  onlyShownAlert,
  shownAlerts,
  waitingAlerts,
  watchAlerts,
  type AlertButton,
  type QueuedAlert,
} from '@/services/alertQueue';
import { OriginalColors } from '@/theme/AppSettings';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Button, type ButtonKind } from '../basics/Button';
import { Text } from '../basics/Text';
import { SettledTaps } from '../screen/SettledTaps';
import { DimmedLayer, keepsTaps } from './DimmedLayer';
import { InFrontOutlet, isCovered } from './inFront';

/** Draws the app's alerts. It stands once, above all screens. */
export function AlertHost() {
  const alerts = useSyncExternalStore(watchAlerts, waitingAlerts, waitingAlerts);
  const onlyShown = useSyncExternalStore(watchAlerts, onlyShownAlert, onlyShownAlert);
  return (
    // When the app locks, the remaining alerts are opened again, so that they lie above the lock.
    <OriginalColors key={String(onlyShown === null)}>
      {shownAlerts(alerts, onlyShown).map((alert) => (
        <AlertCard key={alert.id} alert={alert} />
      ))}
    </OriginalColors>
  );
}

function AlertCard({ alert }: { alert: QueuedAlert }) {
  const { id, title, message, buttons } = alert;
  const cancel = buttons.find(({ style }) => style === 'cancel');
  const onlyButton = buttons.length === 1 ? buttons[0] : undefined;
  const answer = (button: AlertButton | undefined) => button && answerAlert(alert, button);
  useOpenLayer(true);

  return (
    <Modal
      transparent
      statusBarTranslucent
      onRequestClose={() => isCovered() || answer(cancel ?? onlyButton)}
    >
      <SettledTaps>
        {/* A tap beside the alert is no answer: it may be the second tap of those that opened the alert. */}
        <DimmedLayer pad="lg">
          <Column
            role="alertdialog"
            // In a browser, the alert itself gets the focus first. So somebody who is typing as it opens doesn't press one
            // of its buttons.
            tabIndex={-1}
            aria-labelledby={`alert-${id}-title`}
            aria-describedby={`alert-${id}-message`}
            background="card"
            border
            radius="lg"
            style={styles.card}
            {...keepsTaps}
          >
            {/* The buttons scroll too: in large text they would leave no room to read the question. */}
            <ScrollView
              style={styles.content}
              contentContainerStyle={{ padding: spacing.lg, gap: spacing.lg }}
            >
              <Column gap="sm">
                <Text nativeID={`alert-${id}-title`} heading={1} size="heading" weight="semiBold">
                  {title}
                </Text>
                {message && (
                  <Text nativeID={`alert-${id}-message`} color="textSecondary" style={styles.message}>
                    {message}
                  </Text>
                )}
              </Column>
              <AlertButtons buttons={buttons} onAnswer={answer} />
            </ScrollView>
          </Column>
        </DimmedLayer>
      </SettledTaps>
      <InFrontOutlet />
    </Modal>
  );
}

interface AlertButtonsProps {
  buttons: AlertButton[];
  onAnswer: (button: AlertButton) => void;
}

/**
 * Two buttons stand side by side where they fit, with "Cancel" first. More buttons stand in a column, in the given order.
 */
function AlertButtons({ buttons, onAnswer }: AlertButtonsProps) {
  const actions = buttons.filter(({ style }) => style !== 'cancel');
  const waysOut = buttons.filter(({ style }) => style === 'cancel');
  const defaultKind = actions.length === 1 ? 'primary' : 'secondary';
  const draw = (button: AlertButton, index: number) => (
    <View key={index} style={styles.button}>
      <Button label={button.text} kind={kindOf(button, defaultKind)} onPress={() => onAnswer(button)} />
    </View>
  );

  if (buttons.length > 2) return <Column gap="sm">{buttons.map(draw)}</Column>;
  return (
    <Row gap="sm" style={styles.pair}>
      {[...waysOut, ...actions].map(draw)}
    </Row>
  );
}

function kindOf({ style }: AlertButton, defaultKind: ButtonKind): ButtonKind {
  if (style === 'destructive') return 'discard';
  return style === 'cancel' ? 'secondary' : defaultKind;
}

const styles = StyleSheet.create({
  card: { width: '100%', maxWidth: 400, maxHeight: '100%', outlineWidth: 0 },
  content: { flexGrow: 0, flexShrink: 1 },
  message: { lineHeight: 22 },
  // Where two buttons don't fit side by side, "Cancel" comes last.
  pair: { flexWrap: 'wrap-reverse' },
  button: { flexGrow: 1, maxWidth: '100%' },
});
