import { ScrollView, StyleSheet } from 'react-native';

import type { PendingAttachment } from '@/api/chat/types';
import { radii } from '@/theme/tokens';
import { Column, Disc } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { FilmFrame } from '@/components/pictures/FilmFrame';
import { Picture } from '@/components/pictures/Picture';

const TILE = 88;

interface AttachmentStripProps {
  attachments: PendingAttachment[];
  onRemove: (attachment: PendingAttachment) => void;
}

/** What was picked for a message. */
export function AttachmentStrip({ attachments, onRemove }: AttachmentStripProps) {
  return (
    <ScrollView
      horizontal
      keyboardShouldPersistTaps="always"
      style={{ flexGrow: 0 }}
      contentContainerStyle={{ gap: 8 }}
    >
      {attachments.map((attachment) => (
        <Column
          key={attachment.id}
          background="card"
          style={{ width: TILE, height: TILE, borderRadius: radii.md, overflow: 'hidden' }}
        >
          <Thumbnail {...attachment} />
          <Touchable
            accessibilityLabel={`Remove ${attachment.name}`}
            onPress={() => onRemove(attachment)}
            style={{
              position: 'absolute',
              top: 0,
              right: 0,
              alignItems: 'flex-end',
              justifyContent: 'flex-start',
            }}
          >
            <Disc size={28} background="#000000B0" style={{ margin: 4 }}>
              <Icon name="close" size={18} color="#FFFFFF" />
            </Disc>
          </Touchable>
        </Column>
      ))}
    </ScrollView>
  );
}

function Thumbnail({ uri, name, mimeType }: PendingAttachment) {
  if (mimeType.startsWith('image/')) return <Picture source={uri} label={name} width={TILE} height={TILE} />;
  if (mimeType.startsWith('video/')) {
    return (
      <>
        <FilmFrame uri={uri} />
        <Column
          accessible
          accessibilityLabel={name}
          accessibilityRole="image"
          center
          style={[StyleSheet.absoluteFill, { backgroundColor: '#00000066' }]}
        >
          <Icon name="play" size={28} color="#FFFFFF" />
        </Column>
      </>
    );
  }
  return (
    <Column fill center pad="xs">
      <Icon name="document-outline" size={28} />
      <Text size="tiny" numberOfLines={1}>
        {name}
      </Text>
    </Column>
  );
}
