/** Ready-made ideas for the tents' bingo. */
const IDEAS = [
  'Lost shoe at the tent',
  'Asks for a phone charger',
  'Sunburn in stripes',
  'Glitter in the wound',
  '“I only had one beer”',
  'Costume needs scissors',
  'Blister from new boots',
  'Friend faints at the needle',
  'Proposes on the stretcher',
  'Earplugs still in',
  'Wants to see the band first',
  'Third visit today',
  'Bee sting panic',
  'Wrong tent for the toilets',
  'Radio battery dies mid-call',
  'Somebody brings us donuts',
  'Ice packs run out',
  'Mascot overheats',
  'Fresh tattoo, fresh regret',
  'Sings during vitals',
  'Splinter from the fence',
  'Twisted ankle, still dancing',
  'Forgot their own birthday',
  'Asks where the tent is, in the tent',
  'Rain starts at shift change',
  'Sleeps through the headliner',
  'Bandage as a fashion item',
  'Hiccups for an hour',
  'Contact lens search party',
  'Says “quiet night”',
];

/** An idea that isn't on the card yet, or an empty text once all are. */
export function bingoIdea(existing: unknown): string {
  const taken = new Set(
    Array.isArray(existing) ? existing.map((item) => String(item).trim().toLowerCase()) : [],
  );
  const free = IDEAS.filter((idea) => !taken.has(idea.toLowerCase()));
  return free[Math.floor(Math.random() * free.length)] ?? '';
}
