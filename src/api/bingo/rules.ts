/** The card has five by five cells. The one in the middle is everybody's, and the others have an item each. */
const SIDE = 5;
const FREE_POSITION = 12;
export const ITEM_COUNT = 24;

const BY_FIVE = Array.from({ length: SIDE }, (_, index) => index);

/** The rows, the columns and the two diagonals, as positions on the card. */
export const BINGO_LINES: readonly (readonly number[])[] = [
  ...BY_FIVE.map((row) => BY_FIVE.map((column) => row * SIDE + column)),
  ...BY_FIVE.map((column) => BY_FIVE.map((row) => row * SIDE + column)),
  BY_FIVE.map((step) => step * (SIDE + 1)),
  BY_FIVE.map((step) => (step + 1) * (SIDE - 1)),
];

export function cellIndexToGridPosition(cell: number): number {
  return cell < FREE_POSITION ? cell : cell + 1;
}

export function gridPositionToCellIndex(position: number): number | 'FREE' {
  if (position === FREE_POSITION) return 'FREE';
  return position < FREE_POSITION ? position : position - 1;
}

export function checkBingo(positions: ReadonlySet<number>): boolean {
  const isMarked = (position: number) => position === FREE_POSITION || positions.has(position);
  return BINGO_LINES.some((line) => line.every(isMarked));
}

export function checkBingoFromCellIndices(cells: readonly number[]): boolean {
  return checkBingo(new Set(cells.map(cellIndexToGridPosition)));
}

interface Mark {
  cell_index: number;
  facility_bubble_id: string;
}

/** The tents with a full line. The tent that was the first to mark a cell comes first. */
export function tentsWithLine(marks: readonly Mark[]): string[] {
  const tents = [...new Set(marks.map((mark) => mark.facility_bubble_id))];
  const cellsOf = (tent: string) =>
    marks.filter((mark) => mark.facility_bubble_id === tent).map((mark) => mark.cell_index);
  return tents.filter((tent) => checkBingoFromCellIndices(cellsOf(tent)));
}

export const BINGO_TENT_COLORS = [
  '#FF6B6B',
  '#4ECDC4',
  '#FFE66D',
  '#A78BFA',
  '#F97316',
  '#38BDF8',
  '#F472B6',
  '#34D399',
  '#FB923C',
  '#818CF8',
] as const;

export const getFacilityColorByIndex = (index: number) =>
  BINGO_TENT_COLORS[index % BINGO_TENT_COLORS.length]!;

/** A tent's color is the same on every phone, in whatever order the phone knows the tents. */
export function getFacilityColor(facilityId: string, allIds: readonly string[]) {
  return getFacilityColorByIndex(Math.max(0, [...allIds].sort().indexOf(facilityId)));
}
