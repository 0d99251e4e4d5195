/**
 * Tells or asks something that can't wait. Without buttons there is an "OK". The app draws it by itself on phones too: the
 * system shows none that comes while the app is behind, and ends one without an answer when the next one comes.
 */
export { queueAlert as showAlert } from './alertQueue';
