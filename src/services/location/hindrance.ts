/** Why the phone's position can't be reported. */
export type Hindrance = 'not always' | 'approximate' | 'switched off';

/** What the user has to set instead, in the words of the phone's settings: "GPS needs … to track your unit." */
export const NEEDED: Record<Hindrance, string> = {
  'not always': '"Allow all the time"',
  approximate: '"Use precise location"',
  'switched off': "your phone's location turned on",
};
