import { readFileSync, writeFileSync } from 'node:fs';

import { create } from 'qrcode/lib/core/qrcode';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';

const WIDTH = 640;
const HEIGHT = 480;
const SQUARE = 8;
const WHITE = 235;
const BLACK = 16;

/**
 * The options with which Chromium shows a film as the picture of its camera. It reads the film when a page opens the camera.
 */
export const fakeCamera = (film: string) => [
  '--use-fake-ui-for-media-stream',
  '--use-fake-device-for-media-stream',
  `--use-file-for-fake-video-capture=${film}`,
];

/** A film of somebody who holds up a QR code. */
export function filmCode(film: string, text: string): void {
  const { size, data } = create(text, { errorCorrectionLevel: 'M' }).modules;
  filmSquares(film, { width: size, height: size, scale: SQUARE, isDark: (at) => Boolean(data[at]) });
}

/** A film of the back of a driver license, whose code holds this text. */
export async function filmLicence(film: string, text: string): Promise<void> {
  prepareZXingModule({
    overrides: { wasmBinary: readFileSync(require.resolve('zxing-wasm/writer/zxing_writer.wasm')).buffer },
  });
  const { symbol } = await writeBarcode(text, { format: 'PDF417', scale: 1 });
  const { data, width, height } = symbol;
  const scale = Math.floor((WIDTH - 40) / width);
  filmSquares(film, { width, height, scale, isDark: (at) => data[at] === 0 });
}

interface Squares {
  width: number;
  height: number;
  /** The width of a square in pixels. */
  scale: number;
  isDark: (index: number) => boolean;
}

function filmSquares(film: string, { width, height, scale, isDark }: Squares): void {
  const light = Buffer.alloc(WIDTH * HEIGHT, WHITE);
  const left = Math.round((WIDTH - width * scale) / 2);
  const top = Math.round((HEIGHT - height * scale) / 2);
  for (let y = 0; y < height * scale; y++) {
    for (let x = 0; x < width * scale; x++) {
      const index = Math.floor(y / scale) * width + Math.floor(x / scale);
      if (isDark(index)) light[(top + y) * WIDTH + left + x] = BLACK;
    }
  }
  const colour = Buffer.alloc((WIDTH * HEIGHT) / 2, 128);
  const frame = Buffer.concat([Buffer.from('FRAME\n'), light, colour]);
  const heading = Buffer.from(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\n`);
  writeFileSync(film, Buffer.concat([heading, frame, frame]));
}
