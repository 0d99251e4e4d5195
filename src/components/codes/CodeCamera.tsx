import { CameraView } from 'expo-camera';
import { useState, type ReactNode } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';

import { colors } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';

import './decoder';
import { useCodeReader } from './useCodeReader';

/** `pdf417` is the wide code on the back of identity cards. */
export type CodeKind = 'qr' | 'pdf417';

interface CodeCameraProps {
  kind?: CodeKind;
  /** Lights the scene. */
  torch?: boolean;
  /** Called with the text of a code. The next code is read once the returned promise has settled. */
  onCode: (text: string) => unknown;
  /** Over the live picture. */
  children?: ReactNode;
}

/**
 * The live picture of the back camera, which reads codes of one kind. It fills its place, and needs the camera's permission.
 */
export function CodeCamera({ kind = 'qr', torch = false, onCode, children }: CodeCameraProps) {
  const read = useCodeReader(onCode);
  const [hasFailed, setFailed] = useState(false);
  return (
    <Column fill background="#000000" style={{ overflow: 'hidden' }}>
      <CameraView
        facing="back"
        enableTorch={torch}
        barcodeScannerSettings={ONLY[kind]}
        onBarcodeScanned={read}
        onMountError={() => setFailed(true)}
        style={StyleSheet.absoluteFill}
      />
      {hasFailed && (
        <Column center pad="lg" style={StyleSheet.absoluteFill}>
          <Text color={colors.white} align="center">
            {"The camera didn't open. Another app may be using it."}
          </Text>
        </Column>
      )}
      {children}
    </Column>
  );
}

/** These objects must stay the same, since the camera in a browser restarts when it gets a new one. */
const ONLY = { qr: { barcodeTypes: ['qr' as const] }, pdf417: { barcodeTypes: ['pdf417' as const] } };

const CORNERS: ViewStyle[] = [
  { top: 0, left: 0, borderTopWidth: 4, borderLeftWidth: 4, borderTopLeftRadius: 12 },
  { top: 0, right: 0, borderTopWidth: 4, borderRightWidth: 4, borderTopRightRadius: 12 },
  { bottom: 0, left: 0, borderBottomWidth: 4, borderLeftWidth: 4, borderBottomLeftRadius: 12 },
  { bottom: 0, right: 0, borderBottomWidth: 4, borderRightWidth: 4, borderBottomRightRadius: 12 },
];

interface ScanFrameProps {
  size: number;
  /** For a code that isn't square. */
  height?: number;
  children?: ReactNode;
}

/** Shows where to hold the code. */
export function ScanFrame({ size, height = size, children }: ScanFrameProps) {
  return (
    <View style={{ width: size, height, pointerEvents: 'none' }}>
      {CORNERS.map((corner, index) => (
        <View key={index} style={[styles.corner, corner]} />
      ))}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  corner: { position: 'absolute', width: 44, height: 44, borderColor: colors.hvRed },
});
