import { useState } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { type ColorValue, useColor, useStatusInk } from '@/components/basics/useColor';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { askForText } from '@/components/overlays/askForText';
import { Screen } from '@/components/screen/Screen';
import { tellNotSentYet } from '@/components/states/notSentYet';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import type { ScreenProps } from '@/lib/navigation/routes';
import { explainError } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { inkOn } from '@/theme/ink';
import { colors, radii, spacing } from '@/theme/tokens';

import type { ChartRoutes } from '../routes';
import { EpiTimer } from './EpiTimer';
import { ProtocolLog } from './ProtocolLog';
import { formatElapsed } from './protocolSteps';
import { QuickAction } from './QuickAction';
import { useCardiacArrest } from './useCardiacArrest';

/** How long the crew waits for the server when the protocol ends. After that, the phone sends the record later. */
const PATIENCE_MS = 5_000;

/** The timed protocol of a resuscitation. */
export function CardiacArrestWizard({ route, navigation }: ScreenProps<ChartRoutes, 'CardiacArrestWizard'>) {
  const arrest = useCardiacArrest(route.params.chartId);
  const [isEnding, setEnding] = useState(false);
  const leave = useLeaveGuard(arrest.steps.length > 0, {
    title: 'Leave without ending?',
    message: 'The clock will stop, and this log will not be added to the chart. To add it, tap "End".',
    stay: 'Stay',
  });

  async function end() {
    setEnding(true);
    const sent = await withTimeLimit(arrest.end(), PATIENCE_MS, 'ending').catch(() => 'kept' as const);
    setEnding(false);
    if (typeof sent === 'object') {
      return showAlert('Error', explainError(sent.refused, 'Failed to end protocol. Please try again.'));
    }
    leave(() => navigation.goBack());
    if (sent === 'kept') tellNotSentYet();
  }

  const askToEnd = () =>
    askFirst('End Protocol', 'This will finalize the protocol and write an auto-narrative to the chart.', {
      yes: 'End Protocol',
      isDestructive: true,
      then: end,
    });

  return (
    <Screen
      scroll={false}
      header={
        <Header>
          <Row wrap gap="sm" justify="between">
            <Clock elapsed={arrest.elapsed} />
            <Epi {...arrest.epi} />
            <EndButton isEnding={isEnding} onPress={askToEnd} />
          </Row>
          <QuickActions arrest={arrest} />
        </Header>
      }
      footer={
        <Row gap="sm">
          <FooterAction
            icon="pencil"
            label="Add note..."
            onPress={async () => {
              const note = (await askForText({ title: 'Add Note', confirmLabel: 'Add' }))?.trim();
              if (note) arrest.log('note', note);
            }}
          />
          <FooterAction
            icon="git-merge"
            label="Airway"
            color="#8b5cf6"
            onPress={async () => {
              const type = await askForText({
                title: 'Airway Placed',
                message: 'Type of airway (optional)',
                confirmLabel: 'Log',
                isOptional: true,
              });
              if (type !== null) arrest.log('airway_placed', type);
            }}
          />
        </Row>
      }
    >
      <ProtocolLog steps={arrest.steps} />
    </Screen>
  );
}

type CardiacArrest = ReturnType<typeof useCardiacArrest>;

function QuickActions({ arrest }: { arrest: CardiacArrest }) {
  const { isCprRunning, log } = arrest;

  async function checkRhythm() {
    const rhythm = await askForText({
      title: 'Rhythm Check',
      message: 'Document the rhythm observed (optional)',
      confirmLabel: 'Log',
      isOptional: true,
    });
    if (rhythm !== null) log('rhythm_check', rhythm);
  }
  const confirmShock = () =>
    askFirst('Shock Delivered', 'Log defibrillation?', {
      yes: 'Log Shock',
      then: () => log('shock_delivered'),
    });
  const confirmRosc = () =>
    askFirst('ROSC', 'Confirm Return of Spontaneous Circulation?', {
      yes: 'Confirm ROSC',
      then: arrest.confirmRosc,
    });

  return (
    <Row align="stretch" gap={6}>
      {isCprRunning ? (
        <QuickAction
          active
          label="Pause CPR"
          icon="pause-circle"
          color="#f59e0b"
          onPress={arrest.toggleCpr}
        />
      ) : (
        <QuickAction label="CPR Cycle" icon="heart-outline" color="#ef4444" onPress={arrest.toggleCpr} />
      )}
      <QuickAction label="Epi Given" icon="medkit" color="#22c55e" onPress={arrest.giveEpi} />
      <QuickAction label="Rhythm" icon="pulse" color="#3b82f6" onPress={() => void checkRhythm()} />
      <QuickAction label="Shock" icon="flash" color="#f59e0b" onPress={confirmShock} />
      <QuickAction label="ROSC" icon="checkmark-circle" color="#22c55e" onPress={confirmRosc} />
    </Row>
  );
}

function Header({ children }: { children: React.ReactNode }) {
  const insets = useScreenInsets();
  return (
    <Column
      background="surface"
      style={{
        paddingTop: insets.top + spacing.sm,
        paddingBottom: 12,
        paddingLeft: insets.left + spacing.md,
        paddingRight: insets.right + spacing.md,
        borderBottomWidth: 1,
        borderBottomColor: useColor('divider'),
      }}
    >
      <Column gap={12} maxWidth={700}>
        {children}
      </Column>
    </Column>
  );
}

function Clock({ elapsed }: { elapsed: number }) {
  return (
    <Column>
      <Text size="caption" weight="bold" color={colors.hvRed} heading={1} maxFontSizeMultiplier={1.3}>
        CARDIAC ARREST
      </Text>
      <Text
        weight="bold"
        maxFontSizeMultiplier={1.3}
        style={{ fontSize: 34, lineHeight: 42, fontVariant: ['tabular-nums'] }}
      >
        {formatElapsed(elapsed)}
      </Text>
    </Column>
  );
}

function Epi({ isActive, secondsRemaining, doses }: CardiacArrest['epi']) {
  return (
    <Column align="center" gap={2}>
      <EpiTimer isActive={isActive} secondsRemaining={secondsRemaining} />
      <Text size="caption" weight="semiBold" color="textSecondary" maxFontSizeMultiplier={1.3}>
        {isActive ? 'Next Epi' : `Epi ×${doses}`}
      </Text>
    </Column>
  );
}

const END_RED = '#ef4444';

function EndButton({ isEnding, onPress }: { isEnding: boolean; onPress: () => void }) {
  return (
    <Touchable
      accessibilityLabel="End"
      aria-busy={isEnding}
      disabled={isEnding}
      onPress={onPress}
      style={{
        minWidth: 72,
        minHeight: 56,
        alignItems: 'center',
        paddingHorizontal: spacing.md,
        borderRadius: radii.md,
        backgroundColor: END_RED,
      }}
    >
      <Text size="action" weight="bold" color={inkOn(END_RED, colors.white)} maxFontSizeMultiplier={1.3}>
        {isEnding ? '...' : 'End'}
      </Text>
    </Touchable>
  );
}

interface FooterActionProps {
  icon: IconName;
  label: string;
  color?: `#${string}`;
  onPress: () => Promise<void>;
}

function FooterAction({ icon, label, color, onPress }: FooterActionProps) {
  const ownInk = useStatusInk(color ?? colors.white);
  const ink: ColorValue = color ? ownInk : 'textPrimary';
  return (
    <Touchable
      onPress={() => void onPress()}
      style={{
        flex: 1,
        minHeight: 56,
        paddingHorizontal: spacing.md,
        borderWidth: 1,
        borderRadius: radii.md,
        borderColor: useColor(color ?? 'cardBorder'),
        backgroundColor: useColor('card'),
      }}
    >
      <Row gap="sm" justify="center">
        <Icon name={icon} color={ink} />
        <Text shrink weight="semiBold" color={ink} maxFontSizeMultiplier={1.3}>
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}
