import { readFileSync } from 'node:fs';
import path from 'node:path';

import pdfmake from 'pdfmake';
import type { Content, ContentText, Style } from 'pdfmake/interfaces';

const FONTS = path.join(__dirname, '../../node_modules/@expo-google-fonts/inter');

const MARGIN = 48;
/** The width of US Letter between its margins, in points. */
const ROOM = 612 - 2 * MARGIN;
const SIGNATURE_HEIGHT = 40;
const INK = '#1a1c21';
const PALE_INK = '#616670';
const LINE = '#d1d6de';

pdfmake.setFonts({
  Inter: {
    normal: readFileSync(path.join(FONTS, '400Regular/Inter_400Regular.ttf')),
    bold: readFileSync(path.join(FONTS, '600SemiBold/Inter_600SemiBold.ttf')),
  },
});
// A paper needs no files or addresses, whatever stands in it.
pdfmake.setLocalAccessPolicy(() => false);
pdfmake.setUrlAccessPolicy(() => false);

export interface Column {
  title: string;
  /** The column's width, relative to the other columns. */
  share: number;
}

export type Block =
  | { heading: string }
  | { text: string }
  | { facts: readonly (readonly [label: string, value: string])[] }
  | { columns: readonly Column[]; rows: readonly (readonly string[])[] }
  /** A signature as the path that the app's signature pad draws. */
  | { strokes: string; caption: string }
  /** Blocks that stay on one page. */
  | { together: readonly Block[] };

interface Paper {
  title: string;
  /** Shown below the title, such as the event and its hours. */
  subtitle?: string;
  blocks: readonly Block[];
  /** Shown at the foot of each page, before the page number. */
  footer: string;
}

export function writePaper({ title, subtitle, blocks, footer }: Paper): Promise<Uint8Array> {
  const paper = pdfmake.createPdf({
    info: { title },
    pageSize: 'LETTER',
    pageMargins: MARGIN,
    defaultStyle: { font: 'Inter', fontSize: 10, lineHeight: 1.15, color: INK },
    content: [
      write(title, { bold: true, fontSize: 20 }),
      subtitle ? write(subtitle, { fontSize: 11, color: PALE_INK }) : [],
      ...blocks.map(draw),
    ],
    footer: (page, count) =>
      write(`${footer} · ${page} of ${count}`, { fontSize: 8, color: PALE_INK, margin: [MARGIN, 14] }),
  });
  return paper.getBuffer();
}

function draw(block: Block): Content {
  if ('together' in block) return { stack: block.together.map(draw), unbreakable: true };
  if ('heading' in block) return write(block.heading, { bold: true, fontSize: 13, margin: [0, 12, 0, 0] });
  if ('text' in block) return write(block.text);
  if ('strokes' in block) {
    return { stack: [sign(block.strokes), write(block.caption, { fontSize: 8, color: PALE_INK })] };
  }
  if ('facts' in block) {
    const rows = block.facts.map(([label, value]) => [
      write(label, { color: PALE_INK }),
      write(value, { bold: true }),
    ]);
    return layOut(rows, [35, 65]);
  }
  const titles = block.columns.map(({ title }) => write(title, { bold: true }));
  const rows = block.rows.map((row) => row.map((cell) => write(cell)));
  const shares = block.columns.map(({ share }) => share);
  return layOut([titles, ...rows], shares, { hasTitles: true });
}

/** The papers' font has no emojis, and would draw boxes in their place. */
const EMOJIS =
  /\p{Emoji_Presentation}|\p{Extended_Pictographic}\uFE0F|\u20E3|\p{Default_Ignorable_Code_Point}/gu;

function write(text: string, style?: Style): ContentText {
  return { text: text.replace(EMOJIS, '').replace(/[^\S\n]+/g, ' '), ...style };
}

/** Sets texts in columns. Below titles, lines part the rows, and each page begins with the titles. */
function layOut(body: ContentText[][], shares: readonly number[], { hasTitles = false } = {}): Content {
  const whole = shares.reduce((sum, share) => sum + share, 0);
  return {
    fontSize: 9,
    table: {
      body,
      widths: shares.map((share) => (ROOM * share) / whole - 8),
      headerRows: hasTitles ? 1 : 0,
      dontBreakRows: true,
    },
    layout: {
      hLineWidth: (row) => (hasTitles && row > 0 ? 0.5 : 0),
      hLineColor: LINE,
      vLineWidth: () => 0,
      paddingLeft: () => 0,
      paddingRight: () => 8,
    },
  };
}

const POINT = /(-?\d{1,5}(?:\.\d+)?) (-?\d{1,5}(?:\.\d+)?)/g;

/** Reads only a signature's points. One that can't be drawn doesn't keep the rest of the paper from being written. */
function sign(signature: string): Content {
  const strokes = signature
    .split('M')
    .map((stroke) => Array.from(stroke.matchAll(POINT), ([, x, y]) => ({ x: Number(x), y: Number(y) })));
  const across = strokes.flat().map(({ x }) => x);
  const down = strokes.flat().map(({ y }) => y);
  const [left, top] = [Math.min(...across), Math.min(...down)];
  const scale = Math.min(
    0.3,
    SIGNATURE_HEIGHT / (Math.max(...down) - top),
    ROOM / 2 / (Math.max(...across) - left),
  );
  return {
    margin: [0, 6, 0, 4],
    canvas: strokes.map((points) => ({
      type: 'polyline',
      points: points.map(({ x, y }) => ({ x: (x - left) * scale, y: (y - top) * scale })),
      lineColor: INK,
      lineCap: 'round',
      lineJoin: 'round',
    })),
  };
}
