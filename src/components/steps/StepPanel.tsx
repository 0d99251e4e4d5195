import { useContext, useEffect, useRef, type ReactNode } from 'react';
import { ScrollView, View } from 'react-native';

import { Section } from '@/components/basics/SectionTitle';

import { Column } from '../basics/Box';
import { ScrollToContext, useScrollTo } from '../screen/scrollTo';

/** What one step of the wizard asks. */
export function StepPanel({ children }: { children: ReactNode }) {
  const { scroller, content, scrollTo } = useScrollTo();
  return (
    <ScrollView ref={scroller} keyboardShouldPersistTaps="handled" style={{ flex: 1 }}>
      <Column ref={content} pad="md" gap="lg">
        <ScrollToContext value={scrollTo}>{children}</ScrollToContext>
      </Column>
    </ScrollView>
  );
}

interface FollowUpProps {
  /** Whether it is this one's turn: after the answer that brought it up, unless told otherwise. */
  isNext?: boolean;
  children: ReactNode;
}

/** What an answer brings up, perhaps below the edge of the screen: it comes into sight. */
export function FollowUp({ isNext = true, children }: FollowUpProps) {
  const part = useRef<View>(null);
  const scrollTo = useContext(ScrollToContext);
  useEffect(() => {
    if (isNext && part.current) scrollTo(part.current);
  }, [isNext, scrollTo]);
  return <View ref={part}>{children}</View>;
}

interface QuestionProps {
  label: string;
  help?: string;
  children: ReactNode;
}

export function Question({ label, help, children }: QuestionProps) {
  return (
    <Section title={label} hint={help}>
      {children}
    </Section>
  );
}
