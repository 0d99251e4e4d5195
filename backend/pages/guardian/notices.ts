import { html, type Markup } from '../kit/html';

export interface SentLink {
  status: string;
  completion_method: string | null;
  authorize_treatment: boolean | null;
  authorize_transport: boolean | null;
  custody_contact: string | null;
}

/**
 * Shown in place of the form once the guardian has answered, or if the link doesn't work. It doesn't name the patient.
 * `isRefused` tells that the guardian has just sent another answer than the stored one.
 */
export function noticeFor(link: SentLink | undefined, isRefused = false): Markup {
  if (link?.status === 'completed') return isRefused ? earlierAnswer(link) : thanks(link);
  if (link?.status === 'withdrawn') {
    return notice(
      'This request was withdrawn',
      'If the care team has sent you another message, please answer that one. Otherwise there is nothing to do.',
    );
  }
  if (link) {
    return notice(
      'This link has expired',
      'Please ask the care team for a new one. You can also give them your answer by phone or in person.',
    );
  }
  return notice(
    "This link doesn't work",
    'Please open the whole link from the message, or ask the care team for a new one.',
  );
}

function notice(title: string, message: string): Markup {
  return html`<main>
    <h1 tabindex="-1">${title}</h1>
    <p>${message}</p>
  </main>`;
}

function thanks(link: SentLink): Markup {
  return html`<main>
    <div class="mark" aria-hidden="true">✓</div>
    <h1 tabindex="-1">Thank you. The care team has your answer.</h1>
    <section>
      ${answersOf(link)}
      <p class="quiet">Is something wrong, or have you changed your mind? Please tell the care team.</p>
    </section>
    <p class="quiet">You can close this page.</p>
  </main>`;
}

function earlierAnswer(link: SentLink): Markup {
  return html`<main>
    <h1 tabindex="-1">This answer doesn’t count. Please tell the care team.</h1>
    <p>They have an earlier answer, and can’t see what you have changed since:</p>
    <section>${answersOf(link)}</section>
  </main>`;
}

function answersOf(link: SentLink): Markup {
  // If the crew has entered the answer, this field also holds their own notes, which the guardian shouldn't see.
  const custody = link.completion_method === 'web' && link.custody_contact;
  return html`<dl>
    <dt>Treatment</dt>
    <dd>${link.authorize_treatment ? 'Yes, allowed' : 'No, not allowed'}</dd>
    <dt>Transport to a hospital</dt>
    <dd>${link.authorize_transport ? 'Yes, allowed' : 'No, not allowed'}</dd>
    ${
      custody &&
      html`<dt>Who can pick them up</dt>
        <dd>${custody}</dd>`
    }
  </dl>`;
}
