import { useState, type ReactNode } from 'react';

import { updateThreadIcon, uploadChatAvatar } from '@/api/chat/channels';
import type { ChannelDetails } from '@/api/chat/types';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Spinner } from '@/components/basics/Spinner';
import { TextButton } from '@/components/basics/TextButton';
import { Touchable } from '@/components/basics/Touchable';
import { isImageUrl } from '@/components/conversation/people';
import { ThreadPicture } from '@/components/conversation/ThreadPicture';
import { getThreadIcon } from '@/components/conversation/threadLooks';
import { pickMedia } from '@/services/pictures/pickMedia';
import { preparePicture } from '@/services/pictures/preparePicture';

import { IconSheet } from './IconSheet';
import type { ChannelChange } from './useChannelChange';

const VISIBILITY_ICONS: Partial<Record<ChannelDetails['visibilityType'], IconName>> = {
  private: 'lock-closed',
  regional: 'map',
  venue: 'business',
  emergency: 'warning',
};
const PICTURE = 88;

interface ChannelHeadingProps {
  channel: ChannelDetails;
  isAdmin: boolean;
  change: ChannelChange;
  /** The channel's name, or the field for it. */
  children: ReactNode;
}

export function ChannelHeading({ channel, isAdmin, change, children }: ChannelHeadingProps) {
  const { id, type } = channel;
  // Only channels can be open to more than their members.
  const visibilityType = type === 'channel' ? channel.visibilityType : 'private';
  const [isPicking, setPicking] = useState(false);
  const [isUploading, setUploading] = useState(false);
  /** The icon that was chosen on this screen. Undefined if none was, or if it couldn't be saved. */
  const [chosen, setChosen] = useState<string | null>();
  const icon = chosen === undefined ? channel.icon : chosen;

  async function setIcon(next: string | null, fallback: string) {
    setPicking(false);
    setChosen(next);
    if (await change.apply(() => updateThreadIcon(id, next), fallback)) return;
    // An icon that was chosen meanwhile stays.
    setChosen((now) => (now === next ? undefined : now));
  }

  async function pickPhoto() {
    const [picked] = await pickMedia({
      isSquare: true,
      reason: 'Allow photo library access to set a chat avatar.',
    });
    if (!picked) return;
    setUploading(true);
    await change.apply(
      async () => {
        const picture = await preparePicture(picked);
        const address = await uploadChatAvatar(id, picture.uri, picture.mimeType);
        await updateThreadIcon(id, address);
        setChosen(address);
      },
      'Could not upload image.',
      'Upload failed',
    );
    setUploading(false);
  }

  const picture = isUploading ? (
    <Disc size={PICTURE} background="surface">
      <Spinner color="primary" />
    </Disc>
  ) : (
    <ThreadPicture thread={{ icon }} icon={getThreadIcon({ type: 'channel', icon })} size={PICTURE} />
  );

  return (
    <Column align="center" gap="sm">
      {isAdmin ? (
        <>
          <Touchable
            accessibilityLabel="Choose an icon"
            disabled={isUploading}
            onPress={() => setPicking(true)}
          >
            {picture}
            {!isUploading && (
              <Disc size={28} background="primary" style={{ position: 'absolute', right: 0, bottom: 0 }}>
                <Icon name="pencil" size={14} color="primaryContrast" />
              </Disc>
            )}
          </Touchable>
          <Row gap="lg">
            <TextButton
              label={isUploading ? 'Uploading…' : 'Photo'}
              disabled={isUploading}
              onPress={() => void pickPhoto()}
            />
            {isImageUrl(icon) && (
              <TextButton
                label="Remove"
                color="destructive"
                onPress={() => void setIcon(null, 'Failed to remove avatar.')}
              />
            )}
          </Row>
        </>
      ) : (
        picture
      )}
      <Column style={{ alignSelf: 'stretch' }}>{children}</Column>
      <IconText icon={VISIBILITY_ICONS[visibilityType] ?? 'globe'} size="label" color="textSecondary">
        {visibilityType[0]!.toUpperCase() + visibilityType.slice(1)}
      </IconText>
      <IconSheet
        isOpen={isPicking}
        current={icon}
        onClose={() => setPicking(false)}
        onPick={(picked) => void setIcon(picked === icon ? null : picked, 'Failed to update icon.')}
      />
    </Column>
  );
}
