/** A changed version marks the notes as new for everybody. */
export const BETA_SHEET_VERSION = '2026-04-09c';
/**
 * Shown as it stands at the top of the sheet. It isn't derived from the version, so the two are
 * changed by hand together; a new text here doesn't bring the mark back by itself.
 */
export const UPDATED_ON = 'Updated Apr 9, 2026';

/**
 * One section of the sheet, folded until it is tapped. Folded, it shows only the title and the
 * badge.
 */
export interface NotesSection {
  /**
   * Also the React key of the section, so no two sections may share a title.
   */
  title: string;
  /**
   * Serves as both the text and the color choice: 'NEW' takes the primary tone, 'UPDATED' the blue
   * one. It has nothing to do with the mark on the dashboard card, which depends on the stored
   * version.
   */
  badge: 'UPDATED' | 'NEW';
  /**
   * Bullets in the order given. Each text must be unique within its list.
   */
  news: string[];
  /**
   * The heading "Try it" shows even if this list is empty.
   */
  toTry: string[];
}

/**
 * The sheet compares titles with this constant to decide where the training button goes. Using it
 * for the section's title as well keeps the button in place if the wording changes.
 */
export const CHARTING = 'Charting';

/**
 * The order here is the order in the sheet.
 */
export const RELEASE_NOTES: NotesSection[] = [
  {
    title: CHARTING,
    badge: 'UPDATED',
    news: [
      'Vitals are entered on tiles, colored by how serious a value is.',
      'Minor first aid takes one screen, and its chart closes automatically.',
      'Dates of birth have their own picker.',
      'The patient list can show one tent or facility.',
      "Treatment notes no longer get lost when you're quick.",
      'Tap any row of a chart to edit it.',
      'Flagged charts ask an ALS provider to approve the discharge.',
      'Whoever gives an ALS treatment joins the care team.',
      'Your charts are on the Dashboard while you work.',
      'A shortcut adds a patient from wherever you are.',
      'Chart cards show more at a glance.',
    ],
    toTry: [
      'Add a patient at the training event and enter a full set of vitals.',
      'Use the fast track for a blister or a headache.',
      'Filter the patient list by your tent.',
    ],
  },
  {
    title: 'SMS & Messaging',
    badge: 'UPDATED',
    news: [
      'Texts show right away. If the signal drops, tap to retry.',
      'Swipe a conversation to resolve it.',
      'Press and hold to resolve several.',
      'After a reply the app asks whether the conversation is done.',
      'Snoozed conversations have a tab of their own.',
      'Several can be snoozed together.',
      "The inbox marks what hasn't been resolved.",
      'The keyboard no longer covers the last message.',
    ],
    toTry: [
      'Send a text in airplane mode, then turn it off and tap to retry.',
      'Resolve a conversation with a swipe.',
      'Snooze two conversations at once.',
      'Look for them in the Snoozed tab.',
    ],
  },
  {
    title: 'Phone Calls (iOS)',
    badge: 'NEW',
    news: [
      'Incoming calls show who is calling, and why in one line.',
      'A call has a timer, and buttons to mute and to hang up.',
    ],
    toTry: ['Take a call to the support line.'],
  },
  {
    title: 'Session Lock',
    badge: 'NEW',
    news: [
      'The app locks automatically when nobody is using it.',
      'Unlock it with your face, your finger or your password.',
      'It stays locked after a force close.',
      'You choose when it locks: after 5 minutes unless you change it.',
    ],
    toTry: ['Leave the phone alone for five minutes, then unlock it.', 'Change the time in App Settings.'],
  },
  {
    title: 'Account',
    badge: 'UPDATED',
    news: ['The sign-in screen has a link for a forgotten password.'],
    toTry: ['Request a new password with your work email.'],
  },
];
