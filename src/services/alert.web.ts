export { queueAlert as showAlert } from './alertQueue';
