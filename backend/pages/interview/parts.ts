import { zoneName } from '../../functions/recruitment/letters';
import { html, type Markup } from '../kit/html';

interface Time {
  start: string;
  end: string;
}

export interface BookingLink {
  request: string;
  candidate: string;
  name: string | null;
  /** The time zone where the applicant lives. */
  zone: string;
  state:
    'open' | 'booked' | 'cancelled' | 'over' | 'withdrawn' | 'replaced' | 'rejected' | 'hired' | 'expired';
  interview: (Time & { slot: string; url: string | null }) | null;
  slots: (Time & { id: string })[];
}

export function choiceOfTimes(link: BookingLink, isTaken: boolean): Markup {
  return html`<main>
    <h1>${link.name && `${link.name}, `}choose a time for your interview</h1>
    ${zoneLine(link.slots[0]!, link.zone)}
    ${
      isTaken &&
      html`<p class="error" role="alert">That time is no longer free. Please choose another one.</p>`
    }
    <form method="post">
      <fieldset>
        <legend>Free times</legend>
        <div class="choices long">
          ${link.slots.map(
            (slot) =>
              html`<label>
                <input type="radio" name="slot" value="${slot.id}" required />
                <span
                  ><b>${dayOf(slot, link.zone)}<br />${hoursOf(slot, link.zone)}</b></span
                >
              </label>`,
          )}
        </div>
      </fieldset>
      <button class="main">Book this time</button>
    </form>
    <p class="quiet">None of these work for you? Please reply to our email.</p>
  </main>`;
}

/** The notice names nobody, as others may find an old link. */
export function noticeFor(link: BookingLink | null, isTaken: boolean): Markup {
  if (link?.state === 'booked' && link.interview) {
    const { interview, zone } = link;
    return html`<main>
      <div class="mark" aria-hidden="true">✓</div>
      <h1>Your interview is booked</h1>
      ${
        isTaken &&
        html`<p class="error" role="alert">
          Your interview was already booked for this time. It hasn’t changed.
        </p>`
      }
      <section>
        <h2>${dayOf(interview, zone)}</h2>
        <p>${hoursOf(interview, zone)}</p>
        ${
          interview.url
            ? html`<a class="button" href="${interview.url}">Join the video call</a>`
            : html`<p>We’ll call you.</p>`
        }
      </section>
      ${zoneLine(interview, zone)}
      <p class="quiet">Can’t make it? Please reply to our email.</p>
    </main>`;
  }
  const [title, message] = link ? NOTICES[link.state] : UNKNOWN;
  return html`<main>
    <h1>${title}</h1>
    <p>${message}</p>
  </main>`;
}

const UNKNOWN = ['This link doesn’t work', 'Please open the whole link from our email.'] as const;
const CLOSED = [
  'This link is closed',
  'It can no longer be used to book an interview. If you have questions, please reply to our email.',
] as const;

const NOTICES: Record<BookingLink['state'], readonly [title: string, message: string]> = {
  open: ['All of these times are taken', 'Please reply to our email, and we will find another one.'],
  booked: ['Your interview is booked', 'We will tell you the time.'],
  cancelled: ['Your interview was cancelled', 'If you have questions, please reply to our email.'],
  over: ['This interview is over', 'If you have questions, please reply to our email.'],
  replaced: ['There is a newer link', 'Please use the one in our latest email to you.'],
  expired: ['This link has expired', 'Please reply to our email, and we will send a new one.'],
  withdrawn: CLOSED,
  rejected: CLOSED,
  hired: CLOSED,
};

// The page's script changes all elements with `data-zone`, `data-day` or `data-hour` to the phone's own time zone.
const zoneLine = ({ start }: Time, zone: string) =>
  html`<p class="quiet">
    Times are in <strong data-zone="${start}">${zoneName(start, zone, 'longGeneric')}</strong>.
  </p>`;

const dayOf = ({ start }: Time, zone: string) =>
  html`<time data-day="${start}"
    >${inWords(start, zone, { weekday: 'long', month: 'long', day: 'numeric' })}</time
  >`;

const hoursOf = ({ start, end }: Time, zone: string) => {
  const hour = (time: string) => inWords(time, zone, { hour: 'numeric', minute: '2-digit' });
  return html`<time data-hour="${start}">${hour(start)}</time> –
    <time data-hour="${end}">${hour(end)}</time>`;
};

const inWords = (time: string, timeZone: string, parts: Intl.DateTimeFormatOptions) =>
  new Intl.DateTimeFormat('en-US', { ...parts, timeZone }).format(new Date(time));
