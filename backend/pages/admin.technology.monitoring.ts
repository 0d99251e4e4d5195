import { askProject, ProjectRefusal } from '../server/functions/askProject';
import type { PageCall } from '../server/pages';

import { pageResponse } from './kit/document';
import { html, type Markup } from './kit/html';

interface TracedEvent {
  at: string;
  kind: string;
  action: string;
  summary: string | null;
  actor: string | null;
}

/**
 * Shows all that one action has caused, to people who may read the audit feed. The page opens outside the app, so they sign
 * in here.
 */
export default async function tracePage(call: PageCall): Promise<Response> {
  const trace = textOf(call.body.trace);
  const isAnswered = call.request.method === 'POST';
  const isKnown = isAnswered && (await mayFollow(call));
  return pageResponse({
    title: 'Trace',
    content: isKnown ? traceOf(await eventsOf(call, trace)) : signIn(isAnswered),
  });
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

async function mayFollow({ backend, body, asService }: PageCall): Promise<boolean> {
  // The sign-in service limits how often somebody can guess.
  const signedIn = await askProject<{ user: { id: string } }>(
    backend,
    'POST',
    'auth/v1/token?grant_type=password',
    { body: { email: textOf(body.email).trim(), password: textOf(body.password) } },
  ).catch((error: unknown) => {
    if (error instanceof ProjectRefusal && error.status < 500) return null;
    throw error;
  });
  if (!signedIn) return false;
  const { rows } = await asService((sql) =>
    sql.query('select from staff.people where auth_user_id = $1 and not disabled and user_level >= 7', [
      signedIn.user.id,
    ]),
  );
  return rows.length > 0;
}

async function eventsOf({ asService }: PageCall, trace: string): Promise<TracedEvent[]> {
  const { rows } = await asService((sql) =>
    sql.query<TracedEvent>(
      `select to_char(occurred_at at time zone 'UTC', 'YYYY-MM-DD HH24:MI:SS "UTC"') as at, kind, action, summary,
         actor_display_name as actor
       from activity_events_summary where trace_id::text = $1 order by occurred_at limit 500`,
      [trace],
    ),
  );
  return rows;
}

function signIn(wasRefused: boolean): Markup {
  return html`<main>
    <h1>Trace</h1>
    <p>
      ${wasRefused ? 'That didn’t match an account with access to this page.' : 'Sign in as you do in the app.'}
    </p>
    <form method="post">
      <label>Email <input type="email" name="email" autocomplete="username" required /></label>
      <label
        >Password <input type="password" name="password" autocomplete="current-password" required
      /></label>
      <button>Show trace</button>
    </form>
  </main>`;
}

function traceOf(events: readonly TracedEvent[]): Markup {
  return html`<main>
    <h1>Trace</h1>
    ${events.length === 0 && html`<p>Nothing was found for this trace.</p>`}
    ${events.map(
      ({ at, kind, action, summary, actor }) =>
        html`<section>
          <h2>${action}</h2>
          <p>${summary}</p>
          <p>${[at, kind, actor].filter(Boolean).join(' · ')}</p>
        </section>`,
    )}
  </main>`;
}
