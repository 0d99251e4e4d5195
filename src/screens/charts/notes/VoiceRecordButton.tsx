import { Pressable, type PressableProps, type ViewStyle } from 'react-native';

import type { ChartTextColumn } from '@/api/charts/chart';
import { Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { useColor, useInk } from '@/components/basics/useColor';
import { inkOn } from '@/theme/ink';
import { colors } from '@/theme/tokens';

import { useDictation } from './useDictation';

interface VoiceRecordButtonProps {
  chartId: string;
  /** The text of the chart that is dictated. The transcription is tidied up to suit it. */
  fieldContext?: ChartTextColumn;
}

const LABELS = {
  ready: 'Hold to Dictate',
  recording: 'Recording... release to stop',
  transcribing: 'Transcribing...',
} as const;

/**
 * A thumb that slips would scroll the page, and the recording would end. This prevents it on phones. React Native's types
 * lack the property.
 */
const holdOnPhones = { blockNativeResponder: true } as PressableProps;
/** The same for browsers. They also take the thumb for a long press, and would select the label. */
const holdInBrowsers = { touchAction: 'none', userSelect: 'none' } as ViewStyle;

/** Records for as long as it is held. What was said may also be written after the button has gone. */
export function VoiceRecordButton({ chartId, fieldContext = 'treatment_notes' }: VoiceRecordButtonProps) {
  const { phase, start, stop } = useDictation(chartId, fieldContext);
  const color = useColor(phase === 'recording' ? 'error' : 'aiVariant');
  const quietInk = useInk('aiVariant', 'text');
  const isQuiet = phase === 'ready';
  const ink = isQuiet ? (quietInk as `#${string}`) : inkOn(color, colors.white);
  return (
    <Pressable
      {...holdOnPhones}
      accessibilityRole="button"
      aria-busy={phase === 'transcribing'}
      disabled={phase === 'transcribing'}
      onPressIn={start}
      onPressOut={stop}
      // Keeps a browser's menu away, which would end the recording.
      onLongPress={() => {}}
      style={{
        ...holdInBrowsers,
        minHeight: 56,
        justifyContent: 'center',
        paddingHorizontal: 20,
        borderRadius: 28,
        borderWidth: 1.5,
        borderColor: color,
        backgroundColor: isQuiet ? undefined : color,
      }}
    >
      <Row gap="sm">
        {phase === 'ready' && <Icon name="mic-outline" color="aiVariant" />}
        {phase === 'recording' && <Disc size={12} background={ink} />}
        {phase === 'transcribing' && <Spinner color={ink} />}
        <Text shrink weight="semiBold" color={ink} maxFontSizeMultiplier={1.3}>
          {LABELS[phase]}
        </Text>
      </Row>
    </Pressable>
  );
}
