import { useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useAuth } from '@/contexts/session/AuthProvider';
import { canDownloadImages, saveImageToDevice } from '@/services/pictures/saveImage';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Layer } from '../overlays/Layer';
import { Picture } from './Picture';
import { usePictureAddress, type PictureSource } from './usePictureAddress';

const PART_OF_HEIGHT = 0.75;

interface PictureViewerProps {
  /** Null while no picture is shown. */
  source: PictureSource | null;
  label: string;
  /** The picture may show a patient, so nobody may save a copy. */
  isConfidential?: boolean;
  onClose: () => void;
}

/** Shows one picture over the whole screen. People who may save pictures can do so here, unless it is confidential. */
export function PictureViewer({ source, onClose, ...picture }: PictureViewerProps) {
  if (!source) return null;
  return (
    <Layer transparent animationType="fade" onRequestClose={onClose}>
      <OpenPicture source={source} onClose={onClose} {...picture} />
    </Layer>
  );
}

function OpenPicture({
  source,
  label,
  isConfidential = false,
  onClose,
}: PictureViewerProps & { source: PictureSource }) {
  const insets = useSafeAreaInsets();
  const { width, height } = useWindowDimensions();
  const { address } = usePictureAddress(source);
  const level = useAuth().userProfile?.levelNumber;
  return (
    <Column fill center style={{ backgroundColor: 'rgba(0, 0, 0, 0.95)' }}>
      <Picture
        source={source}
        label={label}
        width={width}
        height={height * PART_OF_HEIGHT}
        fit="contain"
        ground="#00000000"
      />
      <Row
        justify="between"
        style={{
          position: 'absolute',
          top: insets.top + spacing.sm,
          left: insets.left + spacing.md,
          right: insets.right + spacing.md,
        }}
      >
        {canDownloadImages(level) && address && !isConfidential ? (
          <IconButton
            icon="share-outline"
            label="Save or share"
            color="#FFFFFF"
            background="#FFFFFF33"
            onPress={() => void saveImageToDevice(address, level)}
          />
        ) : (
          <View />
        )}
        <IconButton icon="close" label="Close" color="#FFFFFF" background="#FFFFFF33" onPress={onClose} />
      </Row>
    </Column>
  );
}
