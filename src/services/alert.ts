/**
 * Shows an alert that tells or asks something. Without buttons it has an "OK". The app draws its alerts itself, on phones
 * too: a system alert doesn't show if it comes while the app is in the background, and the next one closes it without an
 * answer.
 */
export { queueAlert as showAlert } from './alertQueue';
