import { pageResponse } from './document';
import { html, type Markup } from './html';

/** A page that is only read: an introduction, and a few words under each heading. */
export function textPage(title: string, intro: string, parts: Record<string, string | Markup>): Response {
  const content = html`<main>
    <h1>${title}</h1>
    <p>${intro}</p>
    ${Object.entries(parts).map(
      ([heading, words]) =>
        html`<section>
          <h2>${heading}</h2>
          <p>${words}</p>
        </section>`,
    )}
  </main>`;
  return pageResponse({ title, content });
}

export const mailTo = (address: string) => html`<a href="mailto:${address}">${address}</a>`;
