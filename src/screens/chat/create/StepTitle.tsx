/*
 * Heads a step of the form with a level 2 heading and, if given, a quieter line of explanation.
 */
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

export function StepTitle({ title, text }: { title: string; text?: string }) {
  return (
    <Column gap="xs">
      <Text size="headline" weight="bold" heading={2}>
        {title}
      </Text>
      {text && <Text color="textSecondary">{text}</Text>}
    </Column>
  );
}
