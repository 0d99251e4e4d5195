import type { ReactNode } from 'react';
import { ScrollView, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';

/** On a phone that lies on its side the buttons stand beside the words. */
const LOW_HEIGHT = 500;

interface StepFrameProps {
  picture: ReactNode;
  title: string;
  text: ReactNode;
  children?: ReactNode;
  buttons: ReactNode;
}

/** A step's picture and words, which scroll, and its buttons, which don't. */
export function StepFrame({ picture, title, text, children, buttons }: StepFrameProps) {
  const insets = useSafeAreaInsets();
  const { width, height } = useWindowDimensions();
  const isLow = height < LOW_HEIGHT && width > height;
  return (
    <Column
      fill
      style={{
        flexDirection: isLow ? 'row' : 'column',
        paddingTop: insets.top,
        paddingLeft: insets.left,
        paddingRight: insets.right,
      }}
    >
      <ScrollView contentContainerStyle={{ flexGrow: 1, justifyContent: 'center', alignItems: 'center' }}>
        <Column align="center" gap="lg" pad="lg" style={{ maxWidth: 520 }}>
          {picture}
          <Text size="hero" weight="bold" color="textHeading" align="center" heading={1}>
            {title}
          </Text>
          <Text size="action" color="textSecondary" align="center">
            {text}
          </Text>
          {children}
        </Column>
      </ScrollView>
      <Column
        padX="lg"
        gap="sm"
        justify="center"
        padY="md"
        maxWidth={isLow ? undefined : FRAME_WIDTHS.narrow}
        style={isLow && { width: '40%' }}
      >
        {buttons}
      </Column>
    </Column>
  );
}
