import { showAlert } from './alert';
import { WEBSITE_URL } from './config';
import { openBeside } from './openBeside';

/** Opens one of the firm's own pages in the browser, beside the app. */
export function openWebsite(path: string): void {
  openBeside(WEBSITE_URL + path).catch(() =>
    showAlert('Could not open link', 'Please try again or contact support.'),
  );
}
