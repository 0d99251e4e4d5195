interface CardPiece<Card> {
  key: string;
  /** Missing where only a card beside this place goes on. */
  card?: Card;
  /** The index of the piece's first row on its card, and how many rows the piece has at most. */
  first: number;
  count: number;
}

interface Cut<Card> extends Pick<CardPiece<Card>, 'count'> {
  columns: number;
  keyOf: (card: Card) => string;
  rowsOf: (card: Card) => number;
}

/**
 * Cuts cards that stand side by side into lines for a list that `arePieces`. A card with dozens of rows in one line would
 * hold up people who scroll to it. Pieces side by side have the same height, so a gap stays below a piece with fewer rows.
 */
export function cardPieces<Card>(
  cards: readonly Card[],
  { columns, count, keyOf, rowsOf }: Cut<Card>,
): CardPiece<Card>[] {
  const pieces: CardPiece<Card>[] = [];
  for (let start = 0; start < cards.length; start += columns) {
    const side = cards.slice(start, start + columns);
    const longest = Math.max(1, ...side.map(rowsOf));
    for (let first = 0; first < longest; first += count) {
      for (let column = 0; column < columns; column++) {
        const card = side[column];
        const key = `${card ? keyOf(card) : column} ${first}`;
        const goesOn = card && (first === 0 || first < rowsOf(card));
        pieces.push({ key, first, count, card: goesOn ? card : undefined });
      }
    }
  }
  return pieces;
}
