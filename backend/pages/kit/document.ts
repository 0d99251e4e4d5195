import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { html, Markup } from './html';

const STYLE = readFileSync(path.join(__dirname, 'style.css'), 'utf8');

interface Page {
  title: string;
  /** A `<main>`. */
  content: Markup;
  /** Runs in the browser. */
  script?: string;
}

/** A whole page for outsiders. It holds all that it needs, and what its address tells stays there. */
export function pageResponse({ title, content, script = '' }: Page): Response {
  const page = html`<!doctype html>
    <html lang="en">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <meta name="color-scheme" content="light dark" />
        <meta name="robots" content="noindex" />
        <title>${title}</title>
        ${new Markup(`<style>${STYLE}</style>`)}
      </head>
      <body>
        <header>Halvoric <span>Event Medical</span></header>
        ${content} ${new Markup(`<script>${script}</script>`)}
      </body>
    </html>`;
  return htmlResponse(page, {
    'content-security-policy': [
      "default-src 'none'; connect-src 'self'; img-src data: blob:; base-uri 'none'; form-action 'self'",
      `frame-ancestors 'none'; style-src '${hashOf(STYLE)}'; script-src '${hashOf(script)}'`,
    ].join('; '),
  });
}

/** Also for a part that the page's script puts in the place of another. */
export function htmlResponse(content: Markup, headers: Record<string, string> = {}): Response {
  return new Response(content.text, {
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'cache-control': 'no-store',
      'referrer-policy': 'no-referrer',
      ...headers,
    },
  });
}

function hashOf(code: string): string {
  return `sha256-${createHash('sha256').update(code).digest('base64')}`;
}
