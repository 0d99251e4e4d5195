interface MergedText {
  text: string;
  /**
   * The other person's version of the sentences that both people have rewritten. The merged text contains both versions,
   * unless one's own is right.
   */
  doubled: string[];
}

/**
 * Merges the changes that two people made to one text. Where both have rewritten a sentence, both versions stay, as only a
 * reader knows which is right. With `isMineRight` only one's own version stays.
 */
export function mergeTexts(before: string, mine: string, theirs: string, isMineRight = false): MergedText {
  if (theirs === before || theirs === mine) return { text: mine, doubled: [] };
  if (mine === before) return { text: theirs, doubled: [] };

  const sentences = sentencesOf(before);
  const my = compare(sentences, sentencesOf(mine));
  const their = compare(sentences, sentencesOf(theirs));
  const contested = rewrittenByBoth(my, their);
  let text = '';
  /** Who wrote the last sentence that was added. Null when both have it. */
  let last: Version | null = null;
  const add = (part: string, writer: Version, isAtEnd: boolean) => {
    if (!part) return;
    // At the end, the two people's sentences stand on separate lines, so that somebody who is still typing doesn't type into
    // the other's sentence.
    const isApart = isAtEnd && last && last !== writer ? /\n/.test(writer.space) : writer.space !== '';
    text += (isApart || !text ? writer.space : '\n') + part.trimEnd();
    writer.space = spaceAfter(part);
    last = writer;
  };
  /**
   * The space before a sentence that both have: that of the version that wrote the last sentence, or else of the one that
   * changed the space.
   */
  const commonSpace = () => (last ?? (my.space === space ? their : my)).space;
  let space = '';

  for (let at = 0; at <= sentences.length; at++) {
    const isAtEnd = at === sentences.length;
    const [mine, theirs] = [my.added[at]!, their.added[at]!];
    const isReplaced = isMineRight && contested.has(at);
    const addMine = () => {
      if (!holds(inPlaceOf(at, their), mine)) add(mine, my, isAtEnd);
      else if (mine) my.space = spaceAfter(mine);
    };
    const addTheirs = () => {
      const isNew = !holds(inPlaceOf(at, my), theirs) || isSame(mine, theirs);
      if (isNew && !isReplaced) add(theirs, their, isAtEnd);
      else if (theirs) their.space = spaceAfter(theirs);
    };
    // A sentence that one person added in front of another stays in front of it, even if the other person rewrote that one.
    const isMineAfter = !isAtEnd && my.kept[at] === undefined && their.kept[at] !== undefined;
    for (const addNext of isMineAfter ? [addTheirs, addMine] : [addMine, addTheirs]) addNext();
    if (isAtEnd) break;

    const [myOwn, theirOwn] = [my.kept[at], their.kept[at]];
    if (myOwn !== undefined && theirOwn !== undefined) {
      const isRenumbered = myOwn.trim() !== sentences[at]!.trim();
      text += commonSpace() + (isRenumbered ? myOwn : theirOwn).trimEnd();
      my.space = spaceAfter(myOwn);
      their.space = spaceAfter(theirOwn);
      space = spaceAfter(sentences[at]!);
      last = null;
    } else if (myOwn !== undefined && last === their) my.space = spaceAfter(myOwn);
    else if (theirOwn !== undefined && last === my) their.space = spaceAfter(theirOwn);
  }
  text += commonSpace();
  return { text, doubled: [...contested].map((place) => their.added[place]!.trim()) };
}

const inPlaceOf = (at: number, { added, placeOf }: Version) => added[placeOf[at] ?? at]!;

/** The places, in the other person's version, of sentences that both people have rewritten differently. */
function rewrittenByBoth(my: Version, their: Version): Set<number> {
  const places = new Set<number>();
  for (const [at, place] of their.placeOf.entries()) {
    if (my.kept[at] !== undefined || their.kept[at] !== undefined) continue;
    const [mine, theirs] = [my.added[my.placeOf[at]!]!, their.added[place]!];
    if (!holds(mine, theirs) && !holds(theirs, mine)) places.add(place);
  }
  return places;
}

/**
 * The version that a text was made from: `before`, or one of the later versions, which may never have been stored. A later
 * version only counts if all that it added is in the text. Of these the one nearest to the text is taken.
 */
export function originOf(text: string, before: string, later: readonly string[]): string {
  const [there, known] = [text, before].map((one) => new Set(sentencesOf(one).map((part) => part.trim())));
  const isThere = (part: string) => known!.has(part.trim()) || there!.has(part.trim());
  const distanceOf = (version: string) => {
    const sentences = sentencesOf(version);
    return sentences.length - 2 * commonLengths(sentences, sentencesOf(text))[0]![0]!;
  };
  return later
    .filter((version) => sentencesOf(version).every(isThere))
    .reduce((nearest, one) => (distanceOf(one) < distanceOf(nearest) ? one : nearest), before);
}

/**
 * Splits a text into sentences, each with the space after it. The dots in "2.5 mg" and after the number of a step end no
 * sentence.
 */
function sentencesOf(text: string): string[] {
  return (text.match(/(?:\d+[.)][ \t]+)?[^\n]*?(?:[.!?](?=\s)|\n|$)\s*/g) ?? []).filter(Boolean);
}

const spaceAfter = (part: string) => part.slice(part.trimEnd().length);

/** Whether two sentences have the same words. The number in front of a step may differ. */
const isSame = (one: string, other: string) => wordsOf(one) === wordsOf(other);
const wordsOf = (part: string) => part.trim().replace(/^\d+[.)]\s+/, '');

/**
 * Whether the text contains `other`, from the start of a sentence on. The last sentence of `other` may be longer in the
 * text.
 */
function holds(text: string, other: string): boolean {
  const start = other.trim();
  const goesOn = (rest: string) => rest.startsWith(start) && /^(\s|$)/.test(rest.slice(start.length));
  const parts = sentencesOf(text);
  return !start || parts.some((_, from) => goesOn(parts.slice(from).join('').trim()));
}

interface Version {
  /** For each sentence of the earlier text: the sentence as it is now, or undefined if it is gone. */
  kept: (string | undefined)[];
  /** The new text in front of each earlier sentence, and at the end. */
  added: string[];
  /** For each earlier sentence: the place in `added` where its replacement stands. */
  placeOf: number[];
  /** The space that follows the last merged sentence in this version. */
  space: string;
}

function compare(before: string[], after: string[]): Version {
  const common = commonLengths(before, after);
  const version: Version = {
    kept: [],
    added: Array<string>(before.length + 1).fill(''),
    placeOf: [],
    space: '',
  };
  let place = 0;
  let next = 0;
  let written: string[] = [];
  const closeGap = (end: number) => {
    // As many new sentences as old ones: each new one replaces the old one in its place.
    const isEach = written.length === end - place;
    for (let at = place; at < end; at++) version.placeOf.push(isEach ? at : place);
    for (const [index, part] of written.entries()) version.added[isEach ? place + index : place] += part;
    written = [];
  };
  for (let at = 0; at <= before.length; at++) {
    const isHere = () => at < before.length && isSame(before[at]!, after[next]!);
    while (next < after.length && !isHere() && common[at]![next + 1] === common[at]![next]) {
      written.push(after[next++]!);
    }
    if (at === before.length) break;
    const isKept = next < after.length && isHere();
    version.kept.push(isKept ? after[next++] : undefined);
    if (!isKept) continue;
    closeGap(at);
    version.placeOf.push(at);
    place = at + 1;
  }
  closeGap(before.length);
  return version;
}

/** For each pair of places: how many sentences the two texts have in common from there on, in the same order. */
function commonLengths(before: string[], after: string[]): number[][] {
  const lengths = Array.from({ length: before.length + 1 }, () => Array<number>(after.length + 1).fill(0));
  for (let i = before.length - 1; i >= 0; i--) {
    for (let j = after.length - 1; j >= 0; j--) {
      lengths[i]![j] = isSame(before[i]!, after[j]!)
        ? lengths[i + 1]![j + 1]! + 1
        : Math.max(lengths[i + 1]![j]!, lengths[i]![j + 1]!);
    }
  }
  return lengths;
}
