import { html, type Markup } from '../kit/html';

export interface ConsentRequest {
  id: string;
  patient_name: string | null;
  event_name: string | null;
  guardian_name: string | null;
  guardian_relationship: string | null;
}

/**
 * The same relationships as in the app's own consent form. Each is also the `value` of its option, since browsers translate an
 * option's text.
 */
const RELATIONSHIPS = ['Parent', 'Legal Guardian', 'Grandparent', 'Sibling (18+)', 'Other'];

/** The most important questions come first, for guardians in a hurry. */
export function consentForm(request: ConsentRequest): Markup {
  const patient = request.patient_name ?? 'your child';
  return html`<main>
    <h1>We need your permission to care for ${patient}</h1>
    <p>
      Our medical team${request.event_name && ` at ${request.event_name}`} is with ${patient}. Please answer
      two questions and sign. It takes about a minute.
    </p>
    <section data-unsupported>
      The form can’t open in this browser. Please try another browser or phone, or give the care team your
      answer by phone or in person.
    </section>
    <form novalidate hidden>
      ${question('treatment', `May we treat ${patient}?`, 'Medical evaluation and treatment by our staff at the event.')}
      ${question('transport', `May we take ${patient} to a hospital?`, 'By ambulance, if our medical staff finds it necessary.')}
      <section data-field="custody" hidden>
        <h2><label for="custody">Who can pick ${patient} up?</label></h2>
        <p class="quiet">Name and phone number of an adult. That can be you.</p>
        <textarea id="custody" name="custody" rows="2" maxlength="500"></textarea>
        ${errorLine}
      </section>
      <section data-field="name">
        <h2>About you</h2>
        <label class="field">
          Your full name
          <input name="name" autocomplete="name" maxlength="200" value="${request.guardian_name ?? ''}" />
        </label>
        <label class="field">
          You are the patient’s
          <select name="relationship">
            ${RELATIONSHIPS.map(
              (name) =>
                html`<option value="${name}" ${request.guardian_relationship === name ? 'selected' : ''}>
                  ${name}
                </option>`,
            )}
          </select>
        </label>
        ${errorLine}
      </section>
      <section data-field="photo">
        <h2>Photo of your ID <span class="quiet">(optional)</span></h2>
        <p class="quiet">
          Helps the team recognize you. Only people with access to the medical record can see it.
        </p>
        <img alt="Your ID" hidden />
        <div class="row">
          <label class="button"><span>Add a photo</span><input type="file" accept="image/*" /></label>
          <button class="plain" type="button" data-remove-photo hidden>Remove</button>
        </div>
        ${errorLine}
      </section>
      <section data-field="signature">
        <div class="row">
          <h2>Sign with your finger</h2>
          <button class="plain" type="button" data-clear>Clear</button>
        </div>
        <p class="quiet">I am a parent or guardian of ${patient}, and these are my own answers.</p>
        <canvas role="img" aria-label="Signature"></canvas>
        ${errorLine}
      </section>
      <button class="main">Send my answer</button>
      <p class="error" role="alert" data-failure hidden>
        Your answer wasn’t sent. Check your connection and try again: everything is still here.
      </p>
    </form>
    <p class="quiet">
      Not a parent or guardian of ${patient}? Then this message reached you by mistake. Please close this
      page.
    </p>
  </main>`;
}

const errorLine = html`<p class="error" role="alert" hidden></p>`;

function question(name: string, title: string, explanation: string): Markup {
  return html`<fieldset data-field="${name}">
    <legend>${title}</legend>
    <p class="quiet">${explanation}</p>
    <div class="choices">
      <label><input type="radio" name="${name}" value="yes" /><span>Yes</span></label>
      <label><input type="radio" name="${name}" value="no" /><span>No</span></label>
    </div>
    ${errorLine}
  </fieldset>`;
}
