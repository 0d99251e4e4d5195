import type { ReactNode } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Touchable, type TouchableProps } from '@/components/basics/Touchable';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { Text } from '@/components/basics/Text';

interface AuthFrameProps {
  /** In the corner above everything else. */
  back?: ReactNode;
  picture: ReactNode;
  title: string;
  subtitle?: ReactNode;
  children: ReactNode;
}

/** What the screens before the sign-in share: a picture, a title and a narrow column in the middle. */
export function AuthFrame({ back, picture, title, subtitle, children }: AuthFrameProps) {
  return (
    <Screen maxWidth={FRAME_WIDTHS.narrow}>
      {back}
      <Column justify="center" gap="lg" style={{ flexGrow: 1 }}>
        <Column align="center" gap="md">
          {picture}
          <Column align="center" gap="sm">
            <Text size="hero" weight="bold" color="textHeading" align="center" heading={1}>
              {title}
            </Text>
            {subtitle && (
              <Text color="textSecondary" align="center">
                {subtitle}
              </Text>
            )}
          </Column>
        </Column>
        {children}
      </Column>
    </Screen>
  );
}

/** Holds the fields of a form, below a notice such as an error. */
export function AuthCard({ notice, children }: { notice?: ReactNode; children: ReactNode }) {
  return (
    <Column background="surface" border radius="lg" pad="lg" gap="md">
      {notice}
      <Column gap="lg">{children}</Column>
    </Column>
  );
}

export function BackToSignIn(props: Pick<TouchableProps, 'onPress' | 'disabled'>) {
  return (
    <Touchable {...props} style={{ alignSelf: 'flex-start' }}>
      <Row gap="xs">
        <Icon name="chevron-back" size={24} color="textPrimary" />
        <Text size="action" weight="medium">
          Sign In
        </Text>
      </Row>
    </Touchable>
  );
}
