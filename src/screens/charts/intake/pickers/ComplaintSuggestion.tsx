import { useEffect, useState } from 'react';

import { classifyComplaint, type ComplaintClassification, type PatientType } from '@/api/charts/complaints';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Chip } from '@/components/basics/Chip';
import { Icon } from '@/components/basics/Icon';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { colors, spacing } from '@/theme/tokens';

const LEAST_LETTERS = 3;
const ASKED_AFTER_MS = 800;

interface ComplaintSuggestionProps {
  /** What the user describes. It must also be the `key`, so that each text gets its own suggestion. */
  text: string;
  patientType: PatientType;
  onChoose: (complaint: string) => void;
}

/** Finds the complaint that a description means, once somebody has paused typing it. */
export function ComplaintSuggestion({ text, patientType, onChoose }: ComplaintSuggestionProps) {
  const [answer, setAnswer] = useState<ComplaintClassification | 'waiting' | null>('waiting');
  const isLongEnough = text.length >= LEAST_LETTERS;

  useEffect(() => {
    if (!isLongEnough) return;
    let isWanted = true;
    const timer = setTimeout(async () => {
      const found = await classifyComplaint(text, patientType).catch(() => null);
      if (isWanted) setAnswer(found);
    }, ASKED_AFTER_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [text, patientType, isLongEnough]);

  if (!isLongEnough || !answer) return null;
  return (
    <Row
      gap="sm"
      align="start"
      pad={12}
      radius="md"
      background="surface"
      border="aiBorder"
      aria-live="polite"
      style={{ marginHorizontal: spacing.md, marginTop: spacing.sm }}
    >
      <Icon name="sparkles" color={colors.hvRed} />
      <Column fill gap="sm">
        {answer === 'waiting' ? (
          <Row gap="sm">
            <Spinner color={colors.hvRed} />
            <Text color="textSecondary">Classifying...</Text>
          </Row>
        ) : answer.match && answer.confidence !== 'low' ? (
          <Match
            match={answer.match}
            alternatives={answer.alternatives}
            onChoose={onChoose}
            onDismiss={() => setAnswer(null)}
          />
        ) : (
          <>
            <Text>Could you be more specific?</Text>
            <Alternatives labels={answer.alternatives} onChoose={onChoose} />
          </>
        )}
      </Column>
    </Row>
  );
}

interface MatchProps extends Pick<ComplaintSuggestionProps, 'onChoose'> {
  match: string;
  alternatives: string[];
  onDismiss: () => void;
}

function Match({ match, alternatives, onChoose, onDismiss }: MatchProps) {
  return (
    <>
      <Text>
        {'Did you mean: '}
        <Text weight="bold">{match}</Text>?
      </Text>
      <Row wrap gap="sm">
        <Button label="Accept" onPress={() => onChoose(match)} />
        <Button kind="plain" label="Dismiss" onPress={onDismiss} />
      </Row>
      {alternatives.length > 0 && <Text color="textSecondary">Or:</Text>}
      <Alternatives labels={alternatives} onChoose={onChoose} />
    </>
  );
}

function Alternatives({ labels, onChoose }: { labels: string[]; onChoose: (label: string) => void }) {
  if (labels.length === 0) return null;
  return (
    <Row wrap gap="sm">
      {labels.map((label) => (
        <Chip key={label} role="button" label={label} selected={false} onPress={() => onChoose(label)} />
      ))}
    </Row>
  );
}
