import { useEventListener } from 'expo';
import { Image } from 'expo-image';
import { useVideoPlayer, type VideoThumbnail } from 'expo-video';
import { useState } from 'react';
import { StyleSheet } from 'react-native';

const SIDE = 300;

/** The first picture of a film on this device. It fills its container. */
export function FilmFrame({ uri }: { uri: string }) {
  const [frame, setFrame] = useState<VideoThumbnail>();
  const player = useVideoPlayer(uri);
  // Before the film is loaded, an iPhone has nothing from which to take the picture.
  useEventListener(player, 'sourceLoad', () => {
    player
      .generateThumbnailsAsync(0, { maxWidth: SIDE, maxHeight: SIDE })
      .then(([first]) => setFrame(first))
      .catch(() => {});
  });
  return <Image source={frame} contentFit="cover" style={StyleSheet.absoluteFill} />;
}
