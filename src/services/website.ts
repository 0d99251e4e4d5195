import { openURL } from 'expo-linking';

import { showAlert } from './alert';
import { WEBSITE_URL } from './config';

/** Opens one of the firm's own pages in the browser. */
export function openWebsite(path: string): void {
  openURL(WEBSITE_URL + path).catch(() =>
    showAlert('Could not open link', 'Please try again or contact support.'),
  );
}
