import { useWindowDimensions } from 'react-native';

import { attachmentSource, getAttachmentLink } from '@/api/chat/attachments';
import type { ChatAttachment } from '@/api/chat/types';
import { formatErrorForUser } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { openBeside } from '@/services/openBeside';
import { radii } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { Picture } from '@/components/pictures/Picture';

import { formatFileSize, getFileIcon, sortFiles } from './files';

const TILE_HEIGHT = 220;
/** The width of a picture, in proportion to the window's. */
const PART_OF_WIDTH = 0.55;

export interface AttachmentsProps {
  attachments: ChatAttachment[];
  onImagePress?: (url: string) => void;
  onImageLongPress?: (url: string) => void;
  onVideoPress?: (url: string) => void;
  /** Called on a long press on an attachment that has no action of its own for that. */
  onHold?: () => void;
}

/** What was sent with a message: pictures, films, then other files. */
export function Attachments({ attachments, onHold, ...gestures }: AttachmentsProps) {
  const { pictures, films, others } = sortFiles(attachments);
  const { onImagePress, onImageLongPress, onVideoPress } = gestures;
  const width = Math.round(useWindowDimensions().width * PART_OF_WIDTH);
  return (
    <>
      {pictures.map(({ id, url, fileName }) => (
        <Picture
          key={id}
          source={attachmentSource(url)}
          label={`Picture ${fileName}`}
          width={width}
          height={TILE_HEIGHT}
          onPress={onImagePress && (() => onImagePress(url))}
          onLongPress={onImageLongPress ? () => onImageLongPress(url) : onHold}
        />
      ))}
      {films.map((film) => (
        <FilmTile
          key={film.id}
          film={film}
          width={width}
          onPress={() => onVideoPress?.(film.url)}
          onLongPress={onHold}
        />
      ))}
      {others.map((file) => (
        <FileChip key={file.id} file={file} onLongPress={onHold} />
      ))}
    </>
  );
}

interface FilmTileProps {
  film: ChatAttachment;
  width: number;
  onPress: () => void;
  onLongPress?: () => void;
}

function FilmTile({ film, width, ...gestures }: FilmTileProps) {
  const backgroundColor = useColor('surface');
  const size = formatFileSize(film.fileSize);
  return (
    <Touchable
      {...gestures}
      style={{ width, maxWidth: '100%', minHeight: TILE_HEIGHT, borderRadius: radii.md, backgroundColor }}
    >
      <Column center gap="xs" pad="md">
        <Icon name="play-circle" size={56} />
        <Text size="label" weight="medium" align="center" numberOfLines={1}>
          {film.fileName || 'Video'}
        </Text>
        {size !== '' && (
          <Text size="caption" color="textMuted">
            {size}
          </Text>
        )}
      </Column>
    </Touchable>
  );
}

function FileChip({ file, onLongPress }: { file: ChatAttachment; onLongPress?: () => void }) {
  const size = formatFileSize(file.fileSize);
  return (
    <Touchable onPress={() => void openFile(file)} onLongPress={onLongPress} style={{ maxWidth: '100%' }}>
      <Row gap={10} padX={12} padY="sm" background="surface" border radius="md">
        <Icon name={getFileIcon(file.mimeType)} size={24} color="iconSecondary" />
        <Column style={{ flexShrink: 1 }}>
          <Text size="label" weight="medium" numberOfLines={1}>
            {file.fileName || 'File'}
          </Text>
          {size !== '' && (
            <Text size="caption" color="textMuted">
              {size}
            </Text>
          )}
        </Column>
        <Icon name="download-outline" color="iconSecondary" />
      </Row>
    </Touchable>
  );
}

async function openFile({ url }: ChatAttachment): Promise<void> {
  try {
    await openBeside(getAttachmentLink(url));
  } catch (error) {
    showAlert('Could not open the file', formatErrorForUser(error, 'Please try again.'));
  }
}
