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
  let last: Version | null = null;
  const add = (part: string, writer: Version | null, isAtEnd = false) => {
    if (!part) return;
    // Whoever still writes at the end doesn't run into what the other has begun there.
    const isApart = isAtEnd && last && last !== writer ? /\n\s*$/ : /(^|\s)$/;
    text += (isApart.test(text) ? '' : '\n') + part;
    last = writer;
  };

  for (let at = 0; at <= sentences.length; at++) {
    const isAtEnd = at === sentences.length;
    const [mine, theirs] = [my.added[at]!, their.added[at]!];
    if (!holds(theirs, mine)) add(mine, my, isAtEnd);
    const isReplaced = isMineRight && contested.has(at);
    if (!isReplaced && (!holds(mine, theirs) || isSame(mine, theirs))) add(theirs, their, isAtEnd);
    if (isAtEnd) break;

    const [myOwn, theirOwn] = [my.kept[at], their.kept[at]];
    if (myOwn !== undefined && theirOwn !== undefined) {
      // They may differ in the space that follows.
      add(myOwn.length >= theirOwn.length ? myOwn : theirOwn, null);
    }
  }
  return { text, doubled: [...contested].map((place) => their.added[place]!.trim()) };
}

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

/** Whether somebody's change is part of the text by now, whatever others have written around it. */
export function holdsChange(text: string, before: string, changed: string): boolean {
  const [known, there] = [before, text].map((one) => new Set(sentencesOf(one).map((part) => part.trim())));
  const added = sentencesOf(changed).filter((part) => part.trim() && !known!.has(part.trim()));
  return added.length > 0 && added.every((part) => there!.has(part.trim()));
}

/** Each with the space after it. "2.5 mg" is not the end of one. */
function sentencesOf(text: string): string[] {
  return (text.match(/[^\n]*?(?:[.!?](?=\s)|\n|$)\s*/g) ?? []).filter(Boolean);
}

const isSame = (one: string, other: string) => one.trim() === other.trim();

/** Whether the text is the other one, or goes on from it. */
function holds(text: string, other: string): boolean {
  const start = other.trim();
  return !start || (text.trim().startsWith(start) && /^(\s|$)/.test(text.trim().slice(start.length)));
}

interface Version {
  /** By the sentences before: as it is now, undefined where it is gone. */
  kept: (string | undefined)[];
  /** What is new in front of each sentence, and at the end. */
  added: string[];
  /** Where in `added` stands what has replaced a sentence that is gone. */
  placeOf: number[];
}

function compare(before: string[], after: string[]): Version {
  const common = commonLengths(before, after);
  const version: Version = { kept: [], added: Array<string>(before.length + 1).fill(''), placeOf: [] };
  let place = 0;
  let next = 0;
  for (let at = 0; at <= before.length; at++) {
    const isHere = () => at < before.length && isSame(before[at]!, after[next]!);
    while (next < after.length && !isHere() && common[at]![next + 1] === common[at]![next]) {
      version.added[place] += after[next++]!;
    }
    if (at === before.length) break;
    const isKept = next < after.length && isHere();
    version.placeOf.push(place);
    version.kept.push(isKept ? after[next++] : undefined);
    if (isKept) place = at + 1;
  }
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
