import { View } from 'react-native';

import type { SmsMessageRead } from '@/api/texting/logs';
import { Avatar } from '@/components/basics/Avatar';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';

const MOST = 5;
const SIZE = 20;
const OVERLAP = 6;

interface ReadByAvatarsProps {
  /** Sorted by when they read the text, the earliest first. */
  readers: readonly SmsMessageRead[];
  onPress: () => void;
}

/** Which colleagues have read a text. */
export function ReadByAvatars({ readers, onPress }: ReadByAvatarsProps) {
  const ring = useColor('background');
  if (readers.length === 0) return null;
  const names = readers.map(({ displayName }) => displayName).join(', ');
  return (
    <Touchable accessibilityLabel={`Read by ${names}`} onPress={onPress}>
      <Row>
        {readers.slice(0, MOST).map(({ userId, displayName, avatarUrl }, place) => (
          <View
            key={userId}
            style={{
              marginLeft: place > 0 ? -OVERLAP : 0,
              borderRadius: SIZE,
              borderWidth: 1.5,
              borderColor: ring,
              backgroundColor: ring,
            }}
          >
            <Avatar
              name={displayName}
              letters={displayName.charAt(0).toUpperCase()}
              photo={avatarUrl}
              size={SIZE}
            />
          </View>
        ))}
        {readers.length > MOST && (
          <Text size="caption" color="textQuiet" style={{ marginLeft: 4 }}>
            {`+${readers.length - MOST}`}
          </Text>
        )}
      </Row>
    </Touchable>
  );
}
