interface MergedText {
  text: string;
  /** What they have made of sentences that both have rewritten. The text holds it beside one's own version. */
  doubled: string[];
}

/**
 * Two people have changed one text. What each of them wrote stays: which of two versions is right, only a reader knows. With
 * `isMineRight` one's own takes the place of what is `doubled`.
 */
export function mergeTexts(before: string, mine: string, theirs: string, isMineRight = false): MergedText {
  if (theirs === before || theirs === mine) return { text: mine, doubled: [] };
  if (mine === before) return { text: theirs, doubled: [] };

  const sentences = sentencesOf(before);
  const my = compare(sentences, sentencesOf(mine));
  const their = compare(sentences, sentencesOf(theirs));
  const contested = rewrittenByBoth(my, their);
  let text = '';
  /** Whose the last sentence is. Null when both have it. */
  let last: Version | null = null;
  const add = (part: string, writer: Version, isAtEnd: boolean) => {
    if (!part) return;
    // Whoever still writes at the end doesn't run into what the other has begun there.
    const isApart = isAtEnd && last && last !== writer ? /\n/.test(writer.space) : writer.space !== '';
    text += (isApart || !text ? writer.space : '\n') + part.trimEnd();
    writer.space = spaceAfter(part);
    last = writer;
  };
  /** As in the version of whoever has written before it, or has changed what was there. */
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
    // What is new in front of a sentence stays in front of what the other has made of it.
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

/** Where in their version stands what each of them has made of the same sentence in another way. */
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
 * What the text was made from: `before`, or one of the later versions, of which nobody knows whether they were ever stored.
 * Nothing that such a one has added is missing then, and it is nearer to the text.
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

/** Each with the space after it. "2.5 mg" is not the end of one, nor is the number in front of a step. */
function sentencesOf(text: string): string[] {
  return (text.match(/(?:\d+[.)][ \t]+)?[^\n]*?(?:[.!?](?=\s)|\n|$)\s*/g) ?? []).filter(Boolean);
}

const spaceAfter = (part: string) => part.slice(part.trimEnd().length);

/** A step that only has another number is the same. */
const isSame = (one: string, other: string) => wordsOf(one) === wordsOf(other);
const wordsOf = (part: string) => part.trim().replace(/^\d+[.)]\s+/, '');

/** Whether the other one's sentences are part of the text, the last one perhaps further written. */
function holds(text: string, other: string): boolean {
  const start = other.trim();
  const goesOn = (rest: string) => rest.startsWith(start) && /^(\s|$)/.test(rest.slice(start.length));
  const parts = sentencesOf(text);
  return !start || parts.some((_, from) => goesOn(parts.slice(from).join('').trim()));
}

interface Version {
  /** By the sentences before: as it is now, undefined where it is gone. */
  kept: (string | undefined)[];
  /** What is new in front of each sentence, and at the end. */
  added: string[];
  /** Where in `added` stands what has replaced a sentence that is gone. */
  placeOf: number[];
  /** What follows there on the last sentence that has been joined. */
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
    // As many as before: each has taken the place of one.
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

/** How many sentences the two have in common, in the same order, from each pair of places on. */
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
