import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

export function ConsentLabel({ text, hint }: { text: string; hint?: string }) {
  return (
    <Column gap={2}>
      <Text size="note" weight="semiBold" color="textSecondary" capitals>
        {text}
      </Text>
      {hint && (
        <Text size="note" color="textQuiet">
          {hint}
        </Text>
      )}
    </Column>
  );
}
