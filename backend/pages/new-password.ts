import type { PageCall } from '../server/pages';

import { pageResponse } from './kit/document';
import { html } from './kit/html';

/** Where the link of a password mail leads on a phone. Only the app uses up the link, so mail scanners can open this page. */
export default function newPasswordPage({ body }: PageCall): Response {
  const token = typeof body.token_hash === 'string' ? body.token_hash : '';
  return pageResponse({
    title: 'Choose your password',
    content: html`<main>
      <h1>Choose your password</h1>
      <p>You do this in the Sentrova app.</p>
      <a class="button main" href="sentrova://reset-password?token_hash=${encodeURIComponent(token)}"
        >Open the app</a
      >
      <p class="quiet">Nothing happens? Open this page on the phone that has the app.</p>
    </main>`,
  });
}
