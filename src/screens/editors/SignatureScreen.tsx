import { lockAsync, OrientationLock, unlockAsync } from 'expo-screen-orientation';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useRef, useState } from 'react';
import {
  ScrollView,
  useWindowDimensions,
  View,
  type LayoutChangeEvent,
  type LayoutRectangle,
  type ViewStyle,
} from 'react-native';
import { useSafeAreaInsets, type EdgeInsets } from 'react-native-safe-area-context';

import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { signaturePad } from '@/components/editors/pickers';
import { answer } from '@/components/editors/usePicker';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { useResponsive } from '@/components/screen/useResponsive';
import { pathOf, SignaturePad, type SignaturePadHandle } from '@/components/signature/SignaturePad';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import type { ScreenProps } from '@/lib/navigation/routes';
import type { Stroke } from '@/lib/signature';
import { showAlert } from '@/services/alert';
import { applySavedSignatureWithAuth, saveSignatureForLater } from '@/services/device/savedSignature';
import { spacing } from '@/theme/tokens';

import type { EditorRoutes } from './routes';

export function SignatureScreen({ route, navigation }: ScreenProps<EditorRoutes, 'SignatureScreen'>) {
  const { title, fieldKey, legalText, isOthers = false, outputFormat = 'svg' } = route.params;
  const [strokes, setStrokes] = useState<Stroke[]>([]);
  const pad = useRef<SignaturePadHandle>(null);
  const { content, frameProps, locate, size } = useSideways();
  const { isTablet, width, height } = useResponsive();
  usePortrait();
  const leave = useLeaveGuard(strokes.length > 0);

  async function readPad(): Promise<string | null> {
    if (strokes.length === 0) {
      showAlert('Empty Signature', 'Please sign before saving.');
      return null;
    }
    return outputFormat === 'png' ? pad.current!.toPng() : strokes.map(pathOf).join(' ');
  }

  function accept(signature: string) {
    // The user may have left the screen while the image was made or the phone asked for their finger.
    if (!navigation.isFocused()) return;
    leave(() => answer(navigation, signaturePad, fieldKey, signature));
  }

  async function acceptDrawn() {
    const signature = await readPad();
    if (signature) accept(signature);
  }

  async function reuseSaved() {
    const signature = await applySavedSignatureWithAuth();
    if (signature) accept(signature);
    else showAlert('No Saved Signature', 'Save a signature first using "Save for later", or sign now.');
  }

  async function saveForLater() {
    const signature = await readPad();
    if (signature && (await saveSignatureForLater(signature))) {
      showAlert('Saved', 'Your signature was saved for later use.');
    }
  }

  return (
    <Column fill background="background" {...frameProps}>
      <StatusBar hidden />
      <Column gap="sm" justify="center" style={content}>
        <Row justify="between" gap="sm" style={COLUMN}>
          <TextButton
            label="Cancel"
            weight="medium"
            color="textSecondary"
            style={{ minWidth: 72 }}
            onPress={() => leave(() => navigation.goBack())}
          />
          <Text fill size="heading" weight="semiBold" align="center" numberOfLines={1} heading={1}>
            {title}
          </Text>
          <TextButton
            label="Clear"
            weight="medium"
            color="error"
            style={{ minWidth: 72, alignItems: 'flex-end' }}
            onPress={() => setStrokes([])}
          />
        </Row>
        {legalText ? (
          <ScrollView
            style={[
              COLUMN,
              // Most of the room is for the signature.
              { flexGrow: 0, maxHeight: isTablet ? Math.min(180, width / 4, height / 4) : 54 },
            ]}
          >
            <Text size={isTablet ? 'action' : 'caption'} color="textSecondary" align="center">
              {legalText}
            </Text>
          </ScrollView>
        ) : null}
        <SignaturePad
          // Browsers don't report that the pad has only moved, so a new one is measured.
          key={globalThis.document && `${size.width} ${size.height}`}
          ref={pad}
          strokes={strokes}
          onChange={setStrokes}
          locate={locate}
        />
        {!isOthers && (
          <Row gap="sm" style={COLUMN}>
            <View style={{ flex: 1 }}>
              <Button kind="secondary" label="Use saved" onPress={() => void reuseSaved()} />
            </View>
            <View style={{ flex: 1 }}>
              <Button kind="secondary" label="Save for later" onPress={() => void saveForLater()} />
            </View>
          </Row>
        )}
        <View style={COLUMN}>
          <Button label="Accept Signature" onPress={() => void acceptDrawn()} />
        </View>
      </Column>
    </Column>
  );
}

/** As wide as the pad gets. */
const COLUMN: ViewStyle = { width: '100%', maxWidth: 800, alignSelf: 'center' };

/** Turns the content so that one signs along the long side, unless the screen lies on that side already. */
function useSideways() {
  const insets = useSafeAreaInsets();
  const window = useWindowDimensions();
  const view = useRef<View>(null);
  const [layout, setLayout] = useState<LayoutRectangle | null>(null);
  const [origin, setOrigin] = useState({ x: 0, y: 0 });
  const size = layout ?? window;
  const isTurned = size.height > size.width;

  return {
    size,
    frameProps: {
      ref: view,
      onLayout({ nativeEvent }: LayoutChangeEvent) {
        setLayout(nativeEvent.layout);
        view.current?.measureInWindow((x, y) => setOrigin({ x, y }));
      },
    },
    content: isTurned ? turned(size, insets) : upright(insets),
    locate({ pageX, pageY }: { pageX: number; pageY: number }) {
      const x = pageX - origin.x;
      const y = pageY - origin.y;
      return isTurned ? { x: y, y: size.width - x } : { x, y };
    },
  };
}

function turned({ width, height }: { width: number; height: number }, insets: EdgeInsets): ViewStyle {
  return {
    position: 'absolute',
    top: (height - width) / 2,
    left: (width - height) / 2,
    width: height,
    height: width,
    transform: [{ rotate: '90deg' }],
    paddingTop: insets.right + spacing.sm,
    paddingRight: insets.bottom + spacing.md,
    paddingBottom: insets.left + spacing.sm,
    paddingLeft: insets.top + spacing.md,
  };
}

function upright(insets: EdgeInsets): ViewStyle {
  return {
    flex: 1,
    paddingTop: insets.top + spacing.sm,
    paddingRight: insets.right + spacing.md,
    paddingBottom: insets.bottom + spacing.sm,
    paddingLeft: insets.left + spacing.md,
  };
}

/** Keeps the screen upright. Phones may refuse, and the content fits either way. */
function usePortrait() {
  useEffect(() => {
    lockAsync(OrientationLock.PORTRAIT_UP).catch(() => {});
    return () => void unlockAsync().catch(() => {});
  }, []);
}
