import { useEffect, useRef } from 'react';
import { ScrollView, View } from 'react-native';

import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor, useStatusInk } from '@/components/basics/useColor';
import { formatTimeWithSeconds24 } from '@/lib/time/time24';
import { tint } from '@/theme/tint';

import { formatElapsed, looksOf, type ProtocolStep } from './protocolSteps';

const DRAWN_AFTER_MS = 100;

/** What was done so far, the newest at the end and in view. */
export function ProtocolLog({ steps }: { steps: readonly ProtocolStep[] }) {
  const scroller = useRef<ScrollView>(null);
  useEffect(() => {
    const timer = setTimeout(() => scroller.current?.scrollToEnd({ animated: true }), DRAWN_AFTER_MS);
    return () => clearTimeout(timer);
  }, [steps.length]);

  return (
    <ScrollView ref={scroller} contentContainerStyle={{ flexGrow: 1, padding: 16 }}>
      {steps.length === 0 ? (
        <Column center gap="sm" style={{ flexGrow: 1 }}>
          <Icon name="time-outline" size={40} color="textMuted" />
          <Text color="textSecondary" align="center">
            Protocol started — log actions above
          </Text>
        </Column>
      ) : (
        steps.map((step, index) => <LoggedStep key={index} step={step} isLast={index === steps.length - 1} />)
      )}
    </ScrollView>
  );
}

function LoggedStep({ step, isLast }: { step: ProtocolStep; isLast: boolean }) {
  const { label, color, icon } = looksOf(step.type);
  const ink = useStatusInk(color);
  const line = useColor('cardBorder');
  return (
    <Row align="stretch" gap={12}>
      <Column align="center" style={{ width: 12 }}>
        <Disc size={10} background={color} style={{ marginTop: 13 }} />
        {!isLast && <View style={{ flex: 1, width: 2, marginBottom: -13, backgroundColor: line }} />}
      </Column>
      <Row fill align="start" gap={12} style={{ paddingBottom: 16 }}>
        <Disc size={36} background={tint(color, '20')}>
          <Icon name={icon} size={20} color={ink} />
        </Disc>
        <Column fill gap={2}>
          <Row justify="between" gap="sm" wrap>
            <Text shrink weight="semiBold">
              {label}
            </Text>
            <Text weight="semiBold" color="textSecondary" style={{ fontVariant: ['tabular-nums'] }}>
              +{formatElapsed(step.elapsedSeconds)}
            </Text>
          </Row>
          {step.detail ? <Text color="textSecondary">{step.detail}</Text> : null}
          <Text size="caption" color="textQuiet">
            {formatTimeWithSeconds24(step.timestamp)}
          </Text>
        </Column>
      </Row>
    </Row>
  );
}
