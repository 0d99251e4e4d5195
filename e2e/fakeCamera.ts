import { writeFileSync } from 'node:fs';

import { create } from 'qrcode/lib/core/qrcode';

const WIDTH = 640;
const HEIGHT = 480;
const SQUARE = 8;
const WHITE = 235;
const BLACK = 16;

/** What Chromium needs to take a film for its camera. The film is read when a page opens the camera. */
export const fakeCamera = (film: string) => [
  '--use-fake-ui-for-media-stream',
  '--use-fake-device-for-media-stream',
  `--use-file-for-fake-video-capture=${film}`,
];

/** A film of somebody who holds up a QR code. */
export function filmCode(film: string, text: string): void {
  const { size, data } = create(text, { errorCorrectionLevel: 'M' }).modules;
  const light = Buffer.alloc(WIDTH * HEIGHT, WHITE);
  const left = Math.round((WIDTH - size * SQUARE) / 2);
  const top = Math.round((HEIGHT - size * SQUARE) / 2);
  for (let y = 0; y < size * SQUARE; y++) {
    for (let x = 0; x < size * SQUARE; x++) {
      const isDark = data[Math.floor(y / SQUARE) * size + Math.floor(x / SQUARE)];
      if (isDark) light[(top + y) * WIDTH + left + x] = BLACK;
    }
  }
  const colour = Buffer.alloc((WIDTH * HEIGHT) / 2, 128);
  const frame = Buffer.concat([Buffer.from('FRAME\n'), light, colour]);
  const heading = Buffer.from(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\n`);
  writeFileSync(film, Buffer.concat([heading, frame, frame]));
}
