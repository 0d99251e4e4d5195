import type { LocationObject, LocationRegion, LocationTaskOptions } from 'expo-location';

import { metresBetween } from '../lib/places/metresBetween';
import type { PushMessage } from '../lib/notifications/notificationPayload';

import { TRACK } from './track';

type Task = (event: { data: unknown; error: null }) => Promise<void>;

/**
 * A phone that is carried along a recorded track while a test's clock runs. Its storage outlives the app, which a test may
 * end and open again. A test must fake the clock before it creates the phone.
 */
export class Phone {
  isOnline = true;
  isAppInFront = true;
  /** What the user answers when asked for their position. */
  allows: boolean | 'approximately' | Promise<boolean> = true;
  isLocationOn = true;
  readonly storage = new Map<string, string>();
  readonly secrets = new Map<string, string>();
  readonly notices: PushMessage[] = [];
  readonly tasks = new Map<string, Task>();
  updates: {
    task: string;
    options: LocationTaskOptions;
    isHeard: boolean;
    /** Whether a foreground service runs. Without one, Android lets the app rest in the background. */
    hasService: boolean;
    last: LocationObject | null;
    reported: LocationObject | null;
  } | null = null;
  region: { task: string; region: LocationRegion; isInside: boolean } | null = null;

  #openRequests = 0;
  readonly #openWhileLocked = new Set<string>();
  readonly #startedAt = Date.now();
  readonly #fetch = globalThis.fetch;

  constructor() {
    globalThis.fetch = async (...request) => {
      if (!this.isOnline) throw new TypeError('Network request failed');
      this.#openRequests += 1;
      try {
        const response = await this.#fetch(...request);
        await response.clone().arrayBuffer();
        return response;
      } finally {
        this.#openRequests -= 1;
      }
    };
  }

  /** Clears the phone's storage and settings, as if it were new. It stays on its way along the track. */
  reset(): void {
    Object.assign(this, { isOnline: true, isAppInFront: true, allows: true, isLocationOn: true });
    Object.assign(this, { updates: null, region: null });
    this.storage.clear();
    this.secrets.clear();
    this.notices.length = 0;
  }

  position(): LocationObject {
    const seconds = ((Date.now() - this.#startedAt) / 1000) % TRACK.at(-1)![0];
    const next = TRACK.findIndex(([at]) => at > seconds);
    const [from, to] = [TRACK[next - 1]!, TRACK[next]!];
    const part = (seconds - from[0]) / (to[0] - from[0]);
    const coords = {
      latitude: from[1] + part * (to[1] - from[1]),
      longitude: from[2] + part * (to[2] - from[2]),
      accuracy: 9,
    };
    return { coords, timestamp: Date.now() } as LocationObject;
  }

  /** Lets time pass, and waits for what the app does meanwhile. The app's timers rest while it is in the background. */
  async carry(seconds: number): Promise<void> {
    for (let second = 0; second < seconds; second += 1) {
      if (this.isAppInFront) jest.advanceTimersByTime(1000);
      else jest.setSystemTime(Date.now() + 1000);
      await this.settle(this.#reportPosition(), this.#reportArrival());
    }
  }

  async settle(...tasks: Promise<void>[]): Promise<void> {
    for (let quietTurns = 0; quietTurns < 4; quietTurns += 1) {
      await new Promise(setImmediate);
      if (this.#openRequests > 0) quietTurns = 0;
    }
    if (this.isOnline) await Promise.all(tasks);
  }

  async #reportPosition(): Promise<void> {
    if (!this.updates || !this.isLocationOn) return;
    const { task, options, last, isHeard, hasService } = this.updates;
    if (!isHeard || (!this.isAppInFront && !hasService)) return;
    const fix = this.position();
    if (last && !isPast(last, fix, options.timeInterval!, options.distanceInterval!)) return;
    this.updates.last = fix;

    const { deferredUpdatesInterval, deferredUpdatesDistance } = options;
    const reported = this.updates.reported;
    const isHeld =
      !this.isAppInFront &&
      reported &&
      !isPast(reported, fix, deferredUpdatesInterval!, deferredUpdatesDistance!);
    if (isHeld) return;
    this.updates.reported = fix;
    await this.tasks.get(task)?.({ data: { locations: [last, fix].filter(Boolean) }, error: null });
  }

  async #reportArrival(): Promise<void> {
    if (!this.region) return;
    const { task, region, isInside } = this.region;
    this.region.isInside = metresBetween(this.position().coords, region) <= region.radius;
    if (isInside || !this.region.isInside) return;
    await this.tasks.get(task)?.({ data: { eventType: 1, region }, error: null });
  }

  /** Stands in for `expo-location`. */
  readonly location = {
    Accuracy: { Balanced: 3, High: 4 },
    ActivityType: { OtherNavigation: 4, AutomotiveNavigation: 2 },
    GeofencingEventType: { Enter: 1, Exit: 2 },
    getForegroundPermissionsAsync: async () => permissionFor(this.allows),
    getBackgroundPermissionsAsync: async () => ({ ...permissionFor(this.allows), canAskAgain: true }),
    requestForegroundPermissionsAsync: async () => permissionFor(await this.allows),
    requestBackgroundPermissionsAsync: async () => permissionFor(await this.allows),
    hasServicesEnabledAsync: async () => this.isLocationOn,
    /** The user of this phone doesn't turn on its location when Android asks for that. */
    enableNetworkProviderAsync: async () => {
      if (!this.isLocationOn) throw new Error('Location request failed due to unsatisfied device settings');
    },
    getCurrentPositionAsync: async () => this.position(),
    hasStartedLocationUpdatesAsync: async () => this.updates !== null,
    /** As on Android, updates that start while the phone's location is off count as started, but report nothing. */
    startLocationUpdatesAsync: async (task: string, options: LocationTaskOptions) => {
      if (!this.isAppInFront && options.foregroundService) {
        throw new Error('Foreground service cannot be started when the application is in the background');
      }
      const hasService = this.isAppInFront
        ? 'foregroundService' in options
        : this.updates?.hasService === true;
      this.updates = { task, options, isHeard: this.isLocationOn, hasService, last: null, reported: null };
    },
    stopLocationUpdatesAsync: async () => {
      await new Promise(setImmediate);
      this.updates = null;
    },
    hasStartedGeofencingAsync: async () => this.region !== null,
    startGeofencingAsync: async (task: string, [region]: LocationRegion[]) => {
      this.region = { task, region: region!, isInside: false };
      // An iPhone reports at once that it is outside the region, even if the app asked only for arrivals.
      const isInside = metresBetween(this.position().coords, region!) <= region!.radius;
      if (!isInside) await this.tasks.get(task)?.({ data: { eventType: 2, region }, error: null });
    },
    stopGeofencingAsync: async () => void (this.region = null),
  };

  /** Stands in for `expo-task-manager`. */
  readonly taskManager = { defineTask: (name: string, task: Task) => void this.tasks.set(name, task) };

  /** Stands in for `expo-secure-store`. */
  readonly secureStore = {
    AFTER_FIRST_UNLOCK: 0,
    /** While the app is in the background, the phone counts as a locked iPhone. */
    getItemAsync: async (key: string) => {
      if (this.secrets.has(key) && !this.isAppInFront && !this.#openWhileLocked.has(key)) {
        throw new Error('User interaction is not allowed');
      }
      return this.secrets.get(key) ?? null;
    },
    setItemAsync: async (key: string, value: string, options?: { keychainAccessible?: number }) => {
      this.secrets.set(key, value);
      if (options?.keychainAccessible === 0) this.#openWhileLocked.add(key);
    },
    deleteItemAsync: async (key: string) => void this.secrets.delete(key),
  };

  /** Stands in for `@react-native-async-storage/async-storage`. */
  readonly asyncStorage = {
    getItem: async (key: string) => this.storage.get(key) ?? null,
    setItem: async (key: string, value: string) => void this.storage.set(key, value),
    removeItem: async (key: string) => void this.storage.delete(key),
  };
}

const permissionFor = (answer: Phone['allows']) => ({
  granted: answer === true || answer === 'approximately',
  android: { accuracy: answer === true ? 'fine' : answer === 'approximately' ? 'coarse' : 'none' },
});

function isPast(from: LocationObject, to: LocationObject, milliseconds: number, metres: number): boolean {
  return to.timestamp - from.timestamp >= milliseconds && metresBetween(to.coords, from.coords) >= metres;
}
