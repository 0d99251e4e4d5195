import { Modal, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useAuth } from '../../contexts/session/AuthProvider';
import { canDownloadImages, saveImageToDevice } from '../../services/pictures/saveImage';
import { spacing } from '../../theme/tokens';
import { Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Picture } from './Picture';
import { usePictureAddress, type PictureSource } from './usePictureAddress';

interface PictureViewerProps {
  /** Null while none is looked at. */
  source: PictureSource | null;
  label: string;
  mimeType?: string;
  onClose: () => void;
}

/** Shows one picture as large as the screen. Who may save pictures can do so here. */
export function PictureViewer({ source, ...viewer }: PictureViewerProps) {
  return source && <OpenViewer source={source} {...viewer} />;
}

function OpenViewer({ source, label, mimeType, onClose }: PictureViewerProps & { source: PictureSource }) {
  const insets = useSafeAreaInsets();
  const { width, height } = useWindowDimensions();
  const { address } = usePictureAddress(source);
  const level = useAuth().userProfile?.levelNumber;
  return (
    <Modal animationType="fade" onRequestClose={onClose} statusBarTranslucent navigationBarTranslucent>
      <View style={{ flex: 1, backgroundColor: 'black' }}>
        <Picture source={source} label={label} width={width} height={height} fit="contain" rounded={false} />
        <Row
          justify="between"
          style={{
            position: 'absolute',
            top: insets.top + spacing.sm,
            left: insets.left + spacing.sm,
            right: insets.right + spacing.sm,
          }}
        >
          <IconButton icon="close" label="Close" color="#FFFFFF" onPress={onClose} />
          {canDownloadImages(level) && address && (
            <IconButton
              icon="share-outline"
              label="Save or share"
              color="#FFFFFF"
              onPress={() => void saveImageToDevice(address, level, { mimeType })}
            />
          )}
        </Row>
      </View>
    </Modal>
  );
}
