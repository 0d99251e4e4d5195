import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { html, Markup } from './html';

const STYLE = readFileSync(path.join(__dirname, 'style.css'), 'utf8');

interface Page {
  title: string;
  /** The page's `<main>` element. */
  content: Markup;
  /** JavaScript that runs in the browser. */
  script?: string;
}

/**
 * A whole page for people outside the firm. It loads nothing from elsewhere, and tells no other site its address, which may
 * hold a secret.
 */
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

/** The response with a whole page, or with a part of one that the page's script puts in place. */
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
