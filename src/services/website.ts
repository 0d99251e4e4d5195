import { showAlert } from './alert';
import { SERVER_URL } from './config';
import { openBeside } from './openBeside';

/** Opens a page of the firm's website outside the app. */
export function openWebsite(path: string): void {
  openBeside(SERVER_URL + path).catch(() =>
    showAlert('Could not open link', 'Please try again or contact support.'),
  );
}
