import { findFocusedRoute, type NavigationState } from '@react-navigation/native';
import { AppState } from 'react-native';

import { randomUuid } from '@/lib/randomUuid';

import { postToFunction } from '../serverFunction';
import { viewedPerson } from '../viewedPerson';

const MAX_QUEUED = 10;
const SEND_AFTER_MS = 5000;
const FINGERPRINT_LENGTH = 24;

/** The screen parameters that name a record, each with the record's table. If a screen has several, the first counts. */
const ENTITIES: [parameter: string, table: string][] = [
  ['shiftId', 'shifts'],
  ['eventId', 'events'],
  ['chartId', 'charts'],
  ['projectId', 'projects'],
  ['userId', 'users'],
  ['taskId', 'ops_tasks'],
  ['threadId', 'threads'],
];

interface TelemetryEvent {
  event: 'navigation';
  occurred_at: string;
  trace_id: string;
  route_pattern: string;
  route_name: string;
  entity_type?: string;
  entity_id?: string;
  correlation_keys: { params_fingerprint: string; users_id: string | null };
}

interface TelemetryAuth {
  accessToken?: string;
  usersId?: string;
}

/** Tells the back end which screens people open, in batches that nothing waits for and that are never sent twice. */
export class TelemetryService {
  #queue: TelemetryEvent[] = [];
  #timer: ReturnType<typeof setTimeout> | null = null;
  #auth: TelemetryAuth = {};
  #lastScreen: string | null = null;
  #followsApp = false;

  /** Sends what is left when the app goes to the background. */
  init(): void {
    if (this.#followsApp) return;
    this.#followsApp = true;
    AppState.addEventListener('change', (state) => {
      if (state === 'background' || state === 'inactive') void this.flush();
    });
  }

  setAuth(auth: TelemetryAuth): void {
    this.#auth = auth;
  }

  /** Records the screen in front, unless it was also the last one recorded. */
  recordNavigation(state: NavigationState | undefined): void {
    const route = state && findFocusedRoute(state);
    if (!route) return;
    const parameters = (route.params ?? {}) as Record<string, unknown>;
    const fingerprint = fingerprintOf(parameters);
    const screen = `${route.name}::${fingerprint}`;
    if (screen === this.#lastScreen) return;
    this.#lastScreen = screen;
    this.#enqueue({
      event: 'navigation',
      occurred_at: new Date().toISOString(),
      trace_id: randomUuid(),
      route_pattern: `screen:${route.name}`,
      route_name: route.name,
      entity_type: ENTITIES.find(([name]) => parameters[name])?.[1],
      entity_id: ENTITIES.map(([name]) => parameters[name]).find(isText),
      correlation_keys: { params_fingerprint: fingerprint, users_id: this.#auth.usersId ?? null },
    });
  }

  #enqueue(event: TelemetryEvent): void {
    this.#queue.push(event);
    if (this.#queue.length >= MAX_QUEUED) {
      void this.flush();
      return;
    }
    this.#timer ??= setTimeout(() => {
      this.#timer = null;
      void this.flush();
    }, SEND_AFTER_MS);
  }

  /** Sends the recorded screens. Without a signed-in user they are dropped. */
  async flush(): Promise<void> {
    const events = this.#queue;
    this.#queue = [];
    // While an administrator sees the app as somebody else, `viewedPerson` has the current token.
    const accessToken = viewedPerson()?.token ?? this.#auth.accessToken;
    if (events.length === 0 || !accessToken) return;
    const batch = { client: 'mobile', events };
    await postToFunction('log-client-event', batch, { userToken: accessToken }).catch(() => {});
  }
}

export const telemetry = new TelemetryService();

/** Tells apart two screens of one route, without writing down everything that they were given. */
function fingerprintOf(parameters: Record<string, unknown>): string {
  return ENTITIES.flatMap(([name]) => {
    const value = parameters[name];
    return isText(value) ? [`${name}=${value.slice(0, FINGERPRINT_LENGTH)}`] : [];
  }).join('&');
}

function isText(value: unknown): value is string {
  return typeof value === 'string';
}
