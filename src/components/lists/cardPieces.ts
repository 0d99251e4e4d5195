interface CardPiece<Card> {
  key: string;
  /** None where only the card beside it goes on. */
  card?: Card;
  /** The place of its first row on the card, and how many there are at most. */
  first: number;
  count: number;
}

interface Cut<Card> extends Pick<CardPiece<Card>, 'count'> {
  columns: number;
  keyOf: (card: Card) => string;
  rowsOf: (card: Card) => number;
}

/**
 * Cards side by side, cut into lines for a list that `arePieces`: one with dozens of rows would hold up whoever scrolls to
 * it. What stands side by side is of one height, so that short pieces would leave gaps there.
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
