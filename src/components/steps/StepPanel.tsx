import { useContext, useEffect, useRef, type ReactNode } from 'react';
import { ScrollView, View } from 'react-native';

import { Section } from '@/components/basics/SectionTitle';

import { Column } from '../basics/Box';
import { ScrollToContext, useScrollTo } from '../screen/scrollTo';

/** The questions of one step. */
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
  /** Whether this part is the next one to answer. Without it, that is so as soon as the part appears. */
  isNext?: boolean;
  children: ReactNode;
}

/**
 * A part of a step that appears after an answer. It is scrolled into sight, since it may be below the edge of the screen.
 */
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
