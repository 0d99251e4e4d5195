import { readFileSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { createContext, runInContext } from 'node:vm';

import { offerModules, standIn } from './modules';
import { createNetwork } from './network';
import { Screen } from './screen';
import { createTimers } from './timers';
import { until } from './until';

/** What Node has and the phone's JavaScript engine lacks, according to that engine's documentation. */
const LACKING = [
  ...['Array.fromAsync', 'Array.prototype.toSorted', 'Int8Array.prototype.__proto__.toSorted'],
  ...['Object.groupBy', 'Map.groupBy', 'Iterator', 'FinalizationRegistry'],
  ...['Atomics', 'SharedArrayBuffer', 'WebAssembly'],
  ...['Intl.DisplayNames', 'Intl.DurationFormat', 'Intl.ListFormat', 'Intl.Locale', 'Intl.PluralRules'],
  ...['Intl.RelativeTimeFormat', 'Intl.Segmenter'],
];

const ROOT_TAG = 1;
/** Android lets an app run on for a while after it was swiped away. */
const AFTERLIFE_MS = 1000;

interface Emitter {
  emit(event: string, details: unknown): void;
}

/** A phone on which the app runs. Its owner gives the app all permissions. */
export class Phone {
  readonly screen = new Screen();
  /** What the app has written to its console. */
  readonly log: string[] = [];
  /** Rejects as soon as the app does something that would crash it on a phone. */
  readonly crash: Promise<never>;

  readonly #engine = createContext({});
  readonly #callable = new Map<string, () => Emitter>();
  #end: (error: Error) => void = () => {};
  /** The name of the app's task that gets the phone's positions. */
  #positionTask: string | null = null;
  #runsTask = false;
  #isOpen = true;
  /** Android lets the app's timers rest while it is in the background, unless one of its tasks runs. */
  readonly #clock = createTimers(() => this.#isOpen || this.#runsTask);

  constructor(
    private readonly bundle: string,
    backend: string,
  ) {
    this.crash = new Promise((_, reject) => (this.#end = reject));
    process.on('uncaughtException', this.#end);
    process.on('unhandledRejection', (reason) => this.log.push(`Nobody handles ${reason}`));
    for (const name of LACKING) runInContext(`delete ${name}`, this.#engine);
    const modules = this.#createModules(backend);
    const { timers } = this.#clock;
    Object.assign(this.#engine, {
      ...timers,
      TextEncoder,
      requestAnimationFrame: (draw: (at: number) => void) =>
        timers.setTimeout(() => draw(performance.now()), 16),
      cancelAnimationFrame: timers.clearTimeout,
      nativeLoggingHook: (text: string) => this.log.push(text),
      nativeFabricUIManager: this.screen.uiManager,
      nativeModuleProxy: modules,
      expo: standIn({ modules, getViewConfig: () => ({ validAttributes: {} }) }),
      HermesInternal: standIn({ hasPromise: () => true }),
      RN$Bridgeless: true,
      RN$registerCallableModule: (name: string, open: () => Emitter) => this.#callable.set(name, open),
    });
  }

  start(): void {
    runInContext(readFileSync(this.bundle, 'utf8'), this.#engine, { filename: 'app.js' });
    this.#engine.RN$AppRegistry.runApplication('main', { rootTag: ROOT_TAG });
  }

  /** Has a function of the app fail, as at a tap or in a timer: React Native then reports the error in this way. */
  failOnce(message: string): void {
    this.#engine.ErrorUtils.reportFatalError(new Error(message));
  }

  /** Locks the phone, which puts the app into the background. */
  lock(): void {
    this.#isOpen = false;
    this.#tell('appStateDidChange', { app_state: 'background' });
  }

  /** Unlocks the phone, which shows the app again. */
  unlock(): void {
    this.#isOpen = true;
    this.#clock.catchUp();
    this.#tell('appStateDidChange', { app_state: 'active' });
  }

  /** Swipes the app away. Android then ends its screens, but the app runs on. */
  async swipeAway(): Promise<void> {
    this.lock();
    this.#engine.RN$stopSurface(ROOT_TAG);
    await pause(AFTERLIFE_MS);
  }

  /** Gives the app a new position, and waits until its task has ended: from then on Android may pause the app. */
  async carryTo(latitude: number, longitude: number): Promise<void> {
    const taskName = await until(
      () => this.#positionTask,
      () => "The app doesn't want to know where the phone is",
    );
    this.#runsTask = true;
    this.#clock.catchUp();
    const fix = { coords: { latitude, longitude, accuracy: 9 }, timestamp: Date.now() };
    this.#tell('TaskManager.executeTask', {
      data: { locations: [fix] },
      error: null,
      executionInfo: { eventId: 'position', taskName },
    });
    await until(
      () => !this.#runsTask,
      () => 'The app never ends the task that gets a position',
    );
  }

  #tell(event: string, details: unknown): void {
    this.#callable.get('RCTDeviceEventEmitter')!().emit(event, details);
  }

  #createModules(backend: string): object {
    return offerModules({
      ...createNetwork(backend, (event, details) => this.#tell(event, details)),
      ExceptionsManager: {
        reportException: ({ isFatal, message }: { isFatal: boolean; message: string }) => {
          if (isFatal) this.#end(new Error(`The app has crashed: ${message}`));
        },
      },
      ExpoLocation: {
        hasServicesEnabledAsync: async () => true,
        hasStartedLocationUpdatesAsync: async () => this.#positionTask !== null,
        startLocationUpdatesAsync: async (task: string) => void (this.#positionTask = task),
        stopLocationUpdatesAsync: async () => void (this.#positionTask = null),
      },
      ExpoTaskManager: {
        EVENT_NAME: 'TaskManager.executeTask',
        notifyTaskFinishedAsync: async () => void (this.#runsTask = false),
      },
    });
  }
}
