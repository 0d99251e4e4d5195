import type { ReactNode } from 'react';

import { Column } from '@/components/basics/Box';
import { radii } from '@/theme/tokens';

const SHARP = 4;

interface SideProps {
  isOwn: boolean;
  children: ReactNode;
}

/** Puts the user's own message on the right, and the other person's on the left. */
export function SpeechSide({
  isOwn,
  isFirstInGroup,
  isLastInGroup,
  children,
}: SideProps & { isFirstInGroup: boolean; isLastInGroup: boolean }) {
  return (
    <Column padX="md" style={{ paddingTop: isFirstInGroup ? 6 : 0, paddingBottom: isLastInGroup ? 10 : 3 }}>
      <Column
        gap="xs"
        align={isOwn ? 'end' : 'start'}
        style={{ maxWidth: '80%', alignSelf: isOwn ? 'flex-end' : 'flex-start' }}
      >
        {children}
      </Column>
    </Column>
  );
}

export function SpeechBubble({ isOwn, children }: SideProps) {
  return (
    <Column
      background={isOwn ? 'primary' : 'surface'}
      padX={12}
      padY="sm"
      gap={2}
      style={{
        borderRadius: radii.lg,
        [isOwn ? 'borderTopRightRadius' : 'borderTopLeftRadius']: SHARP,
      }}
    >
      {children}
    </Column>
  );
}
