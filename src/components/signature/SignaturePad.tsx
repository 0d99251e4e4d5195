import {
  memo,
  useImperativeHandle,
  useRef,
  useState,
  type Dispatch,
  type Ref,
  type SetStateAction,
} from 'react';
import {
  StyleSheet,
  View,
  type GestureResponderEvent,
  type LayoutRectangle,
  type NativeTouchEvent,
} from 'react-native';
import Svg, { Rect } from 'react-native-svg';

import {
  extendStroke,
  smoothStroke,
  startStroke,
  strokeToPath,
  type Point,
  type Stroke,
} from '@/lib/signature';
import { radii } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { useColor } from '../basics/useColor';
import { followArrowKeys } from './arrowKeys';
import { SignatureStroke } from './SignatureDisplay';
import { drawSignature } from './signatureImage';

export interface SignaturePadHandle {
  toPng(): Promise<string>;
}

interface SignaturePadProps {
  ref?: Ref<SignaturePadHandle>;
  strokes: Stroke[];
  onChange: Dispatch<SetStateAction<Stroke[]>>;
  /** Where a touch lies on the pad's parent, which may be turned on its side. */
  locate: (touch: Pick<NativeTouchEvent, 'pageX' | 'pageY'>) => Point;
}

/** The largest area in which signatures are shown. Whatever lies beyond it would be cut off there. */
const LARGEST = { maxWidth: 800, maxHeight: 400 };

/** How far one press of an arrow key draws. */
const KEY_STEP = 8;

export function SignaturePad({ ref, strokes, onChange, locate }: SignaturePadProps) {
  const ink = useColor('textPrimary');
  const paper = useColor('inputBackground');
  const borderColor = useColor('inputBorder');
  const [frame, setFrame] = useState<LayoutRectangle | null>(null);
  const svg = useRef<Svg>(null);
  const pen = usePen(frame, locate, onChange);

  useImperativeHandle(ref, () => ({
    toPng: () => drawSignature(svg.current!, { ...frame!, paths: strokes.map(pathOf), ink, paper }),
  }));

  function drawStep(right: number, down: number) {
    if (!frame) return;
    const begin = startStroke({ x: frame.width * 0.2, y: frame.height * 0.6 });
    onChange((strokes) => {
      const stroke = strokes.at(-1) ?? begin;
      const { x, y } = stroke.at(-1)!;
      const to = (from: number, by: number, end: number) => Math.min(end, Math.max(0, from + by * KEY_STEP));
      const point = { x: to(x, right, frame.width), y: to(y, down, frame.height) };
      return [...strokes.slice(0, -1), extendStroke(stroke, point)];
    });
  }

  return (
    <View
      accessible
      accessibilityLabel="Signature pad"
      accessibilityHint="Sign with a finger, or draw with the arrow keys"
      onLayout={({ nativeEvent }) => setFrame(nativeEvent.layout)}
      style={[
        {
          flex: 1,
          width: '100%',
          alignSelf: 'center',
          borderWidth: 1,
          borderColor,
          borderRadius: radii.md,
          overflow: 'hidden',
          backgroundColor: paper,
          // Strokes must not scroll the page or select its text.
          touchAction: 'none',
          userSelect: 'none',
        } as object,
        LARGEST,
      ]}
      {...pen}
      {...followArrowKeys(drawStep)}
    >
      <View style={[StyleSheet.absoluteFill, { pointerEvents: 'none' }]}>
        <Svg ref={svg} width="100%" height="100%">
          <Rect width="100%" height="100%" fill={paper} />
          {strokes.map((stroke, index) => (
            <DrawnStroke key={index} stroke={stroke} color={ink} />
          ))}
        </Svg>
      </View>
      <SigningLine isEmpty={strokes.length === 0} />
    </View>
  );
}

/** Finished strokes stay the same objects. Because of `memo`, only the one under the finger is drawn again. */
const DrawnStroke = memo(function DrawnStroke({ stroke, color }: { stroke: Stroke; color: string }) {
  return <SignatureStroke path={pathOf(stroke)} color={color} />;
});

export function pathOf(stroke: Stroke): string {
  return strokeToPath(smoothStroke(stroke));
}

/** Follows the first finger; a palm that comes to rest draws nothing. */
function usePen(
  frame: LayoutRectangle | null,
  locate: SignaturePadProps['locate'],
  onChange: SignaturePadProps['onChange'],
) {
  const finger = useRef<string | null>(null);
  const isDown = useRef(false);

  function draw(touch: NativeTouchEvent) {
    if (!frame) return;
    const onParent = locate(touch);
    const point = { x: onParent.x - frame.x, y: onParent.y - frame.y };
    const isInside = point.x >= 0 && point.y >= 0 && point.x <= frame.width && point.y <= frame.height;
    const goesOn = isInside && isDown.current;
    isDown.current = isInside;
    if (goesOn) {
      onChange((strokes) => [...strokes.slice(0, -1), extendStroke(strokes.at(-1) ?? [], point)]);
    } else if (isInside) {
      onChange((strokes) => [...strokes, startStroke(point)]);
    }
  }

  return {
    onStartShouldSetResponder: () => true,
    onResponderTerminationRequest: () => false,
    // A hand that has since come to rest beside the pad may have the number of the last finger.
    onResponderGrant() {
      finger.current = null;
    },
    // Comes each time a finger goes down, also while the palm rests on the pad.
    onResponderStart({ nativeEvent }: GestureResponderEvent) {
      const { identifier, touches } = nativeEvent;
      const isPalm =
        identifier !== finger.current && touches.some((touch) => touch.identifier === finger.current);
      if (isPalm) return;
      finger.current = identifier;
      isDown.current = false;
      draw(nativeEvent);
    },
    onResponderMove({ nativeEvent }: GestureResponderEvent) {
      const touch = nativeEvent.touches.find(({ identifier }) => identifier === finger.current);
      if (touch) draw(touch);
    },
  };
}

function SigningLine({ isEmpty }: { isEmpty: boolean }) {
  const borderBottomColor = useColor('inputBorder');
  return (
    <Row
      gap="sm"
      style={{
        position: 'absolute',
        right: 24,
        bottom: '22%',
        left: 24,
        paddingBottom: 4,
        borderBottomWidth: 1,
        borderBottomColor,
        pointerEvents: 'none',
      }}
    >
      <Icon name="close" size={18} color="iconMuted" />
      <Text color="textQuiet" style={{ opacity: isEmpty ? 1 : 0 }}>
        Sign here
      </Text>
    </Row>
  );
}
