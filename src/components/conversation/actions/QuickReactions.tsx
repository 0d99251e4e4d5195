import { Disc, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';

const EMOJIS = [
  ['\u2764\uFE0F', 'Heart'],
  ['👍', 'Thumbs up'],
  ['👌', 'OK'],
  ['👀', 'Eyes'],
  ['✅', 'Done'],
  ['😂', 'Tears of joy'],
  ['😄', 'Smile'],
  ['😮', 'Surprise'],
] as const;

/** The buttons already fill the width of the narrowest phones, so large text must not make them wider. */
const SIZE = 44;

export function QuickReactions({ onReact }: { onReact: (emoji: string) => void }) {
  return (
    <Row wrap justify="between" padX="sm" style={{ rowGap: 4 }}>
      {EMOJIS.map(([emoji, name]) => (
        <Touchable
          key={emoji}
          accessibilityLabel={`React with ${name}`}
          onPress={() => onReact(emoji)}
          style={{ minWidth: 0 }}
        >
          <Disc size={SIZE - 2} background="inputBackground">
            <Text size="headline" allowFontScaling={false}>
              {emoji}
            </Text>
          </Disc>
        </Touchable>
      ))}
    </Row>
  );
}
