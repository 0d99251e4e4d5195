import type Svg from 'react-native-svg';

import type { SignatureDrawing } from './signatureImage';

/** The image has twice as many pixels as the pad has points, so that it stays sharp. */
const SCALE = 2;

export async function drawSignature(_pad: Svg, drawing: SignatureDrawing): Promise<string> {
  const canvas = document.createElement('canvas');
  canvas.width = drawing.width * SCALE;
  canvas.height = drawing.height * SCALE;
  const context = canvas.getContext('2d')!;
  context.scale(SCALE, SCALE);
  context.fillStyle = drawing.paper;
  context.fillRect(0, 0, drawing.width, drawing.height);
  Object.assign(context, { strokeStyle: drawing.ink, lineWidth: 2.5, lineCap: 'round', lineJoin: 'round' });
  for (const path of drawing.paths) context.stroke(new Path2D(path));
  return canvas.toDataURL('image/png');
}
