import { useEventListener } from 'expo';
import { StatusBar } from 'expo-status-bar';
import { useVideoPlayer, VideoView } from 'expo-video';
import { useEffect, useState } from 'react';
import { Linking, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Spinner } from '@/components/basics/Spinner';
import { colors, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { Icon } from '../basics/Icon';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { Layer } from '../overlays/Layer';
import { usePictureAddress, type PictureSource } from '../pictures/usePictureAddress';

const PART_OF_HEIGHT = 0.7;

interface VideoPlayerModalProps {
  /** The video; null while none is played. */
  source: PictureSource | null;
  onClose: () => void;
}

/** Plays a film on the whole screen. */
export function VideoPlayerModal({ source, onClose }: VideoPlayerModalProps) {
  const insets = useSafeAreaInsets();
  if (!source) return null;
  return (
    <Layer animationType="fade" onRequestClose={onClose}>
      <StatusBar style="light" />
      <Column fill center background="#000000">
        <StoredVideo source={source} />
        <View style={{ position: 'absolute', top: insets.top + spacing.sm, left: insets.left + spacing.sm }}>
          <IconButton icon="close" label="Close" color="#FFFFFF" background="#00000080" onPress={onClose} />
        </View>
      </Column>
    </Layer>
  );
}

function StoredVideo({ source }: { source: PictureSource }) {
  const { address, failed, retry } = usePictureAddress(source);
  if (address) return <Video key={address} address={address} />;
  return <Frame>{failed ? <Failure error="Failed to load video" onRetry={retry} /> : <Loading />}</Frame>;
}

function Video({ address }: { address: string }) {
  const [state, setState] = useState<'loading' | 'ready' | { error: string }>('loading');
  const player = useVideoPlayer(address);
  // In a browser nothing can play before it is on the page.
  useEffect(() => player.play(), [player]);
  useEventListener(player, 'statusChange', ({ status, error }) => {
    if (status === 'readyToPlay') setState('ready');
    if (status !== 'error') return;
    console.warn('[VideoPlayer] Error:', error?.message);
    const hasPlayed = state === 'ready';
    setState({ error: hasPlayed ? `Playback error: ${error?.message}` : 'Failed to load video' });
  });

  function retry() {
    setState('loading');
    void player.replaceAsync(address).then(() => player.play());
  }

  return (
    <Frame>
      <VideoView player={player} nativeControls contentFit="contain" style={{ flex: 1 }} />
      {state === 'loading' && <Loading />}
      {typeof state === 'object' && <Failure {...state} address={address} onRetry={retry} />}
    </Frame>
  );
}

function Frame({ children }: { children: React.ReactNode }) {
  const { width, height } = useWindowDimensions();
  return <View style={{ width, height: height * PART_OF_HEIGHT }}>{children}</View>;
}

function Loading() {
  return (
    <Column
      center
      gap="sm"
      pointerEvents="none"
      style={[StyleSheet.absoluteFill, { backgroundColor: '#00000080' }]}
    >
      <Spinner size="large" color="#FFFFFF" />
      <Text color="#FFFFFF">Loading video...</Text>
    </Column>
  );
}

interface FailureProps {
  error: string;
  address?: string;
  onRetry: () => void;
}

function Failure({ error, address, onRetry }: FailureProps) {
  return (
    <Column center gap="md" pad="lg" style={[StyleSheet.absoluteFill, { backgroundColor: '#000000CC' }]}>
      <Icon name="alert-circle" size={48} color={colors.destructive} />
      <Text color="#FFFFFF" align="center" aria-live="polite">
        {error}
      </Text>
      <Row gap="sm" wrap justify="center">
        <Button label="Retry" onPress={onRetry} />
        {address && (
          <Button kind="secondary" label="Open in Browser" onPress={() => void Linking.openURL(address)} />
        )}
      </Row>
    </Column>
  );
}
