import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';

import { useMomentOf } from './useMomentOf';

/** Tells that a form shows what was entered before and not saved then. */
export function TakenUpLine({ since, onStartOver }: { since: string; onStartOver: () => void }) {
  const momentOf = useMomentOf();
  return (
    <Row gap="sm" padX="md" padY="sm" background="surface" radius="md">
      <Text fill color="textSecondary">{`Not saved yet: your entry from ${momentOf(since)}.`}</Text>
      <TextButton label="Start over" onPress={onStartOver} />
    </Row>
  );
}
