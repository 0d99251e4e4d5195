import { pageResponse } from '../../../pages/kit/document';
import { html, type Markup } from '../../../pages/kit/html';
import type { PublicWorkflowCall } from '../service';

const BACK_TO_APP = 'sentrova://oauth-callback';

/** The browser that opens this page has no token: the ticket in the address says whose account is linked. */
export const isPublic = true;

/** Stands in for Google's sign-in page: people choose an account or refuse, and go back to the app. */
export default async function linkGoogleAccount({ body, request, asService }: PublicWorkflowCall) {
  const ticket = textOf(body.ticket);
  const address = await asService(async (sql) => {
    const { rows } = await sql.query<{ address: string }>('select legacy.google_address($1) as address', [
      ticket,
    ]);
    return rows[0]?.address;
  });
  if (!address) return page(html`<p>This link no longer works. Start again from your profile.</p>`);
  const answer = textOf(body.answer);
  if (!answer) return page(choice(ticket, address));

  const { rows } = await asService((sql) =>
    sql.query<{ isFree: boolean }>('select legacy.finish_google_link($1, $2) as "isFree"', [
      ticket,
      answer === 'allow' ? address : '',
    ]),
  );
  if (!rows[0]!.isFree) {
    return page(
      html`<p>${address} is linked to somebody else’s profile. Go back to the app and choose another.</p>`,
    );
  }
  // Only phones can open the app from this page.
  if (!/Android/.test(request.headers.get('user-agent') ?? '')) {
    return page(html`<p>You can close this page and go back to the app.</p>`);
  }
  return new Response(null, { status: 303, headers: { location: BACK_TO_APP } });
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

function choice(ticket: string, address: string): Markup {
  const answer = (word: string) => `?${new URLSearchParams({ ticket, answer: word })}`;
  return html`<p>Choose the Google account to link to Sentrova.</p>
    <p><a href="${answer('allow')}">Continue as ${address}</a></p>
    <p><a href="${answer('refuse')}">Cancel</a></p>`;
}

const page = (content: Markup) =>
  pageResponse({
    title: 'Google account',
    content: html`<main>
      <h1>Google account</h1>
      ${content}
    </main>`,
  });
