import type { SmartPhrase } from '@/api/charts/smartPhrases';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';

interface SmartPhraseSuggestionProps {
  phrase: SmartPhrase | undefined;
  onApply: () => void;
  onDismiss: () => void;
}

/** Offers the text that a shortcut stands for. */
export function SmartPhraseSuggestion({ phrase, onApply, onDismiss }: SmartPhraseSuggestionProps) {
  if (!phrase) return null;
  return (
    <Row aria-live="polite" background="card" border="accent" radius="md">
      <Touchable
        accessibilityLabel={`${phrase.label}, tap to insert`}
        onPress={onApply}
        style={{ flex: 1, minHeight: 56 }}
      >
        <Row gap={12} padX="md" padY="sm">
          <Icon name="flash-outline" color="accent" />
          <Column fill gap={2}>
            <Text weight="semiBold" numberOfLines={1}>
              {phrase.label}
            </Text>
            <Text size="label" color="textQuiet">
              Tap to insert
            </Text>
          </Column>
        </Row>
      </Touchable>
      <IconButton icon="close" label="Dismiss" onPress={onDismiss} />
    </Row>
  );
}
