import { CameraView } from 'expo-camera';
import { useKeepAwake } from 'expo-keep-awake';
import { useEffect, useEffectEvent, useRef, useState, type ReactNode } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { messageOf } from '@/lib/text/errorText';
import { useNow } from '@/lib/time/useNow';
import { mayRecord } from '@/services/device/microphone';
import { navigationRef } from '@/services/navigation';
import { colors, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { Layer } from '../overlays/Layer';

const MAX_SECONDS = 60;
/**
 * A whole minute at this rate takes some 30 MB. A conversation accepts 50 MB, which leaves room for phones that exceed the
 * rate.
 */
const BITS_PER_SECOND = 4_000_000;
const MAX_BYTES = 50_000_000;

interface FilmCameraProps {
  /** Called with the film's address, or with null when there is no film. */
  onEnd: (uri: string | null) => void;
  /** Called when the camera doesn't open. */
  onFail: (error: Error) => void;
}

/** A camera over everything else that takes one film. */
export function FilmCamera({ onEnd, onFail }: FilmCameraProps) {
  const camera = useRef<CameraView>(null);
  const [hasSound, setSound] = useState<boolean | null>(null);
  const [isReady, setReady] = useState(false);
  const [startedAt, setStartedAt] = useState<number | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const [isLit, setLit] = useState(false);
  const [facing, setFacing] = useState<'back' | 'front'>('back');
  const isRecording = startedAt !== null;
  useKeepAwake();
  useEffect(() => void mayRecord().then(setSound, () => setSound(false)), []);

  async function record() {
    setFailed(false);
    setStartedAt(Date.now());
    try {
      const film = await camera.current!.recordAsync({ maxDuration: MAX_SECONDS, maxFileSize: MAX_BYTES });
      onEnd(film!.uri);
    } catch (error) {
      console.warn('[App] No film:', messageOf(error));
      setStartedAt(null);
      setFailed(true);
    }
  }

  function turn() {
    setReady(false);
    setFacing(facing === 'back' ? 'front' : 'back');
  }

  const stop = () => camera.current?.stopRecording();
  const leave = () => (isRecording ? stop() : onEnd(null));

  // A tapped notification leads to another screen, which the camera would cover.
  const makeWay = useEffectEvent(() => leave());
  useEffect(() => navigationRef.addListener('state', () => makeWay()), []);

  // Unless it records, the camera is opened again when the phone is turned. Otherwise the next film would lie on its side.
  const { width, height } = useWindowDimensions();
  const isWide = width > height;
  useEffect(() => {
    if (!isRecording) void camera.current?.resumePreview();
  }, [isWide, isRecording]);

  return (
    <Layer animationType="fade" onRequestClose={leave}>
      <Column fill background="#000000">
        {hasSound !== null && (
          <CameraView
            ref={camera}
            mode="video"
            videoQuality="720p"
            videoBitrate={BITS_PER_SECOND}
            // With any other value, cameras that can't stabilize record nothing (expo 32413).
            videoStabilizationMode="off"
            mute={!hasSound}
            facing={facing}
            enableTorch={isLit}
            onCameraReady={() => setReady(true)}
            onMountError={({ message }) => onFail(new Error(message))}
            style={StyleSheet.absoluteFill}
          />
        )}
        <Controls>
          <Row justify="between">
            {isRecording ? (
              <Elapsed since={startedAt} />
            ) : (
              <IconButton icon="close" label="Close" {...ON_PICTURE} onPress={leave} />
            )}
            <Row gap="sm">
              <IconButton
                icon={isLit ? 'flash' : 'flash-off'}
                label={isLit ? 'Light off' : 'Light on'}
                {...ON_PICTURE}
                onPress={() => setLit(!isLit)}
              />
              {/* Turning to the other camera would end the film. */}
              {!isRecording && (
                <IconButton icon="camera-reverse" label="Other camera" {...ON_PICTURE} onPress={turn} />
              )}
            </Row>
          </Row>
          <Column gap="sm" maxWidth={480}>
            {hasFailed && <Hint>Nothing was recorded. Please try again.</Hint>}
            {hasSound === false && <Hint>No microphone access: the video has no sound.</Hint>}
            <Button
              icon={isRecording ? 'stop' : 'videocam'}
              label={isRecording ? 'Stop' : 'Record'}
              disabled={!isReady}
              onPress={isRecording ? stop : () => void record()}
            />
          </Column>
        </Controls>
      </Column>
    </Layer>
  );
}

const ON_PICTURE = { color: colors.white, background: '#00000099' } as const;

function Controls({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets();
  return (
    <Column
      fill
      justify="between"
      pad="md"
      style={{ paddingTop: insets.top + spacing.sm, paddingBottom: insets.bottom + spacing.md }}
    >
      {children}
    </Column>
  );
}

function Elapsed({ since }: { since: number }) {
  const seconds = Math.max(0, Math.round((useNow(true, 1000) - since) / 1000));
  return <Hint>{`${seconds} of ${MAX_SECONDS} seconds`}</Hint>;
}

function Hint({ children }: { children: string }) {
  return (
    <Column pad="sm" background={ON_PICTURE.background} radius="md">
      <Text color={colors.white} align="center">
        {children}
      </Text>
    </Column>
  );
}
