import { Column } from '../basics/Box';
import { Text } from '../basics/Text';

/** A notice between the messages about the conversation itself, such as that somebody has joined. */
export function SystemEventPill({ text }: { text: string }) {
  return (
    <Column align="center" padX="lg" padY={6}>
      <Column background="card" padX={12} padY={6} style={{ borderRadius: 99 }}>
        <Text size="note" color="textSecondary" align="center" style={{ fontStyle: 'italic' }}>
          {text}
        </Text>
      </Column>
    </Column>
  );
}
