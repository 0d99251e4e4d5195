import { readFileSync } from 'node:fs';
import path from 'node:path';

import fontkit from '@pdf-lib/fontkit';
import { PDFDocument, rgb, type PDFFont, type PDFPage } from 'pdf-lib';

const FONTS = path.join(__dirname, '../../node_modules/@expo-google-fonts/inter');
const REGULAR = readFileSync(path.join(FONTS, '400Regular/Inter_400Regular.ttf'));
const BOLD = readFileSync(path.join(FONTS, '600SemiBold/Inter_600SemiBold.ttf'));

/** US Letter, in points. */
const WIDTH = 612;
const HEIGHT = 792;
const MARGIN = 48;
const ROOM = WIDTH - 2 * MARGIN;
const GAP = 12;
const SIGNATURE_HEIGHT = 40;
const INK = rgb(0.1, 0.11, 0.13);
const PALE_INK = rgb(0.38, 0.4, 0.44);
const LINE = rgb(0.82, 0.84, 0.87);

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
  /** A PNG or JPEG picture, such as a photographed signature. */
  | { picture: Uint8Array; caption: string; height?: number }
  /** A signature as the path that the app's signature pad draws. */
  | { strokes: string; caption: string };

interface Paper {
  title: string;
  /** Shown below the title, such as the event and its hours. */
  subtitle?: string;
  blocks: readonly Block[];
  /** Shown at the foot of each page, before the page number. */
  footer: string;
}

export async function writePaper({ title, subtitle, blocks, footer }: Paper): Promise<Uint8Array> {
  const document = await PDFDocument.create();
  document.registerFontkit(fontkit);
  document.setTitle(title);
  // The fonts are embedded whole: as a subset, Inter loses letters.
  const regular = await document.embedFont(REGULAR);
  const bold = await document.embedFont(BOLD);
  const pen = new Pen(document, regular, bold);

  pen.write(title, { font: bold, size: 20 });
  if (subtitle) pen.write(subtitle, { size: 11, color: PALE_INK });
  for (const block of blocks) await draw(pen, block);

  const pages = document.getPages();
  pages.forEach((page, index) => {
    const text = pen.fit(`${footer} · ${index + 1} of ${pages.length}`, regular, 8, ROOM)[0]!;
    page.drawText(text, { x: MARGIN, y: MARGIN / 2, font: regular, size: 8, color: PALE_INK });
  });
  return document.save();
}

async function draw(pen: Pen, block: Block): Promise<void> {
  if ('heading' in block) {
    // Leaves room for some lines below the heading on the same page.
    pen.leave(GAP, 60);
    pen.write(block.heading, { font: pen.bold, size: 13 });
  } else if ('text' in block) {
    pen.write(block.text, {});
  } else if ('facts' in block) {
    for (const [label, value] of block.facts) pen.row([label, value], [ROOM * 0.35, ROOM * 0.65], 'fact');
  } else if ('columns' in block) {
    const whole = block.columns.reduce((sum, { share }) => sum + share, 0);
    const widths = block.columns.map(({ share }) => (ROOM * share) / whole);
    const titles = block.columns.map((column) => column.title);
    pen.row(titles, widths, 'titles');
    for (const row of block.rows) pen.row(row, widths, 'line', titles);
  } else if ('strokes' in block) {
    pen.signature(block.strokes, block.caption);
  } else {
    await pen.picture(block.picture, block.caption, block.height ?? 48);
  }
}

interface Writing {
  font?: PDFFont;
  size?: number;
  color?: typeof INK;
}

/** Writes from the top of a page down, and takes another page when this one is full. */
class Pen {
  #page: PDFPage;
  #y = HEIGHT - MARGIN;

  constructor(
    readonly document: PDFDocument,
    readonly regular: PDFFont,
    readonly bold: PDFFont,
  ) {
    this.#page = document.addPage([WIDTH, HEIGHT]);
  }

  /** Leaves a gap, and begins a new page if less than the needed room is left. Returns whether it did. */
  leave(gap: number, needed: number): boolean {
    this.#y -= gap;
    if (this.#y - needed >= MARGIN) return false;
    this.#page = this.document.addPage([WIDTH, HEIGHT]);
    this.#y = HEIGHT - MARGIN;
    return true;
  }

  write(text: string, { font = this.regular, size = 10, color = INK }: Writing): void {
    for (const line of this.fit(text, font, size, ROOM)) {
      this.leave(0, size * 1.4);
      this.#y -= size * 1.4;
      this.#page.drawText(line, { x: MARGIN, y: this.#y, font, size, color });
    }
  }

  row(
    cells: readonly string[],
    widths: readonly number[],
    kind: 'fact' | 'titles' | 'line',
    titles?: readonly string[],
  ): void {
    const size = 9;
    const fontOf = (index: number) =>
      kind === 'titles' || (kind === 'fact' && index === 1) ? this.bold : this.regular;
    const texts = cells.map((cell, index) => this.fit(cell, fontOf(index), size, widths[index]! - 8));
    const height = Math.max(...texts.map(({ length }) => length)) * size * 1.35 + 6;
    // A table that goes on on the next page repeats its column titles there.
    if (this.leave(0, Math.min(height, HEIGHT - 2 * MARGIN)) && titles) this.row(titles, widths, 'titles');
    let x = MARGIN;
    texts.forEach((lines, column) => {
      lines.forEach((line, index) => {
        const y = this.#y - size * 1.35 * (index + 1);
        const color = kind === 'fact' && column === 0 ? PALE_INK : INK;
        this.#page.drawText(line, { x, y, font: fontOf(column), size, color });
      });
      x += widths[column]!;
    });
    this.#y -= height;
    if (kind === 'fact') return;
    const [start, end] = [MARGIN, WIDTH - MARGIN].map((side) => ({ x: side, y: this.#y }));
    this.#page.drawLine({ start: start!, end: end!, thickness: 0.5, color: LINE });
  }

  async picture(bytes: Uint8Array, caption: string, height: number): Promise<void> {
    const isPng = bytes[0] === 0x89;
    const picture = await (isPng ? this.document.embedPng(bytes) : this.document.embedJpg(bytes));
    const size = picture.scaleToFit(ROOM / 2, height);
    this.leave(4, size.height + 16);
    this.#y -= size.height;
    this.#page.drawImage(picture, { x: MARGIN, y: this.#y, ...size });
    this.write(caption, { size: 8, color: PALE_INK });
  }

  signature(text: string, caption: string): void {
    // A signature that can't be drawn becomes a dot, so that the rest of the paper is still written.
    const strokes = text.match(/[ML]( -?\d{1,5}(\.\d+)?){2}/g)?.join(' ') ?? 'M 0 0';
    const numbers = strokes.match(/-?[\d.]+/g)!.map(Number);
    const across = numbers.filter((_, index) => index % 2 === 0);
    const down = numbers.filter((_, index) => index % 2 === 1);
    const [left, top] = [Math.min(...across), Math.min(...down)];
    const height = Math.max(...down) - top;
    const scale = Math.min(0.3, SIGNATURE_HEIGHT / height, ROOM / 2 / (Math.max(...across) - left));
    this.leave(6, height * scale + 16);
    const place = { x: MARGIN - left * scale, y: this.#y + top * scale, scale };
    this.#page.drawSvgPath(strokes, { ...place, borderColor: INK, borderWidth: 1 / scale });
    this.#y -= height * scale + 2;
    this.write(caption, { size: 8, color: PALE_INK });
  }

  /** Breaks the text into lines of this width, and words that are wider than a line into parts. */
  fit(text: string, font: PDFFont, size: number, width: number): string[] {
    const isWide = (line: string) => font.widthOfTextAtSize(line, size) > width;
    return text.split(/\r?\n/).flatMap((paragraph) => {
      const lines: string[] = [];
      let line = '';
      for (let word of paragraph.split(/\s+/)) {
        if (line && isWide(`${line} ${word}`)) {
          lines.push(line);
          line = '';
        }
        while (isWide(word) && [...word].length > 1) {
          const letters = [...word];
          let length = letters.length - 1;
          while (length > 1 && isWide(letters.slice(0, length).join(''))) length--;
          lines.push(letters.slice(0, length).join(''));
          word = letters.slice(length).join('');
        }
        line = line ? `${line} ${word}` : word;
      }
      return [...lines, line];
    });
  }
}
