import type { LegacyUserId } from '@/lib/ids';
import { withTimeLimit } from '@/lib/time/timeLimit';

import { endSession, recordFix, startSession } from './gpsSessions';

import { CrewTrack } from './CrewTrack';
import { isOutOfService, OFF_DUTY } from './crewUnit';
import { setFixHandler, type PositionFix } from './fixHandler';
import { areUpdatesRunning, askToTrack, findHindrance, readPosition, startUpdates } from './positionUpdates';
import { stopFollowing } from './stopFollowing';
import { readTrackingContext, saveTrackingContext } from './trackingContext';
import { EARLY_MS, RATES, type TrackingMode } from './trackingModes';

const SAMPLE_LIMIT_MS = 15_000;

const mayTrack = async () => (await findHindrance()) === null;

export interface TrackingStatus {
  isTracking: boolean;
  userId: LegacyUserId | null;
  shiftId: string | null;
  bufferedCount: number;
  trackingUnit: string | null;
}

/** Reports the crew's position to dispatch during a shift. */
export class LocationService {
  static #instance: LocationService | null = null;

  static getInstance(): LocationService {
    return (this.#instance ??= new LocationService());
  }

  #track: CrewTrack | null = null;
  #mode: TrackingMode = 'idle';
  /**
   * The mode in which the phone's position updates run. Null when this process doesn't know it, or has to start them again.
   */
  #runningMode: TrackingMode | null = null;
  #timer: ReturnType<typeof setInterval> | undefined;
  #isSampling = false;
  #stops = 0;
  #lastStep: Promise<unknown> = Promise.resolve();
  readonly #listeners = new Set<(isTracking: boolean) => void>();

  getStatus(): TrackingStatus {
    const track = this.#track;
    return {
      isTracking: track !== null,
      userId: track?.userId ?? null,
      shiftId: track?.shiftId ?? null,
      bufferedCount: track?.waiting ?? 0,
      trackingUnit: track?.unitId ?? null,
    };
  }

  addTrackingListener(listener: (isTracking: boolean) => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  /** Asks for the location permission if it is missing. Returns whether the tracking runs. */
  startTracking(userId: LegacyUserId, shiftId: string, assignedUnitId?: string | null): Promise<boolean> {
    return this.#inTurn(() => this.#start(() => askToTrack(), userId, shiftId, assignedUnitId));
  }

  /** Starts or repairs the tracking without ever asking the user. */
  ensureTracking(userId: LegacyUserId, shiftId: string, assignedUnitId?: string | null): Promise<boolean> {
    return this.#inTurn(() => this.#start(mayTrack, userId, shiftId, assignedUnitId));
  }

  /** Ends the tracking, and sends the last position that still waits. */
  async stopTracking(): Promise<void> {
    this.#stops += 1;
    const track = this.#track;
    if (!track) return;
    this.#follow(null);
    const stopped = stopFollowing();
    // The next start waits for this stop. The stop doesn't wait for an earlier start, in which the user may still be
    // thinking about a permission.
    this.#lastStep = Promise.all([this.#lastStep, stopped]);
    await Promise.all([stopped, track.finish()]);
  }

  async setTrackingMode(mode: TrackingMode): Promise<void> {
    if (mode === this.#mode && (!this.#track || mode === this.#runningMode)) return;
    this.#mode = mode;
    // If the phone refuses the new rate, the next `ensureTracking` tries again.
    if (this.#track) await this.#run().catch(() => {});
  }

  /**
   * Call this when the app's screens close. From then on the phone's background task reports the position by itself, as it
   * does when the app has ended.
   */
  leaveToTask(): void {
    this.#follow(null);
  }

  /**
   * Goes on with the tracking of this shift, if the phone has kept it up while no screens were open. Otherwise ends what the
   * phone still tracks, also when the permission is gone or the unit out of service.
   */
  recoverIfNeeded(shiftId: string): Promise<void> {
    const stops = this.#stops;
    return this.#inTurn(async () => {
      if (this.#track?.shiftId === shiftId) return;
      if (this.#track) return this.stopTracking();
      const isTold = (await areUpdatesRunning()) && (await mayTrack());
      const context = isTold ? await readTrackingContext() : null;
      const isOver =
        context?.shiftId !== shiftId || (context.cadUnitId && (await isOutOfService(context.cadUnitId)));
      if (isOver) {
        await stopFollowing();
      } else if (stops === this.#stops) {
        this.#follow(new CrewTrack(context));
        this.#startTimer();
      }
    }).catch(() => {});
  }

  /** Takes a position. If an upload is due, it resolves when that is done. */
  async handleLocationUpdate(fix: PositionFix): Promise<void> {
    const track = this.#track;
    if (!track) return;
    track.add(fix);
    recordFix();
    if (track.isDue(RATES[this.#mode].uploadEveryMs - EARLY_MS)) await this.#upload(track);
  }

  async #start(
    isAllowed: () => Promise<boolean>,
    userId: LegacyUserId,
    shiftId: string,
    assignedUnitId?: string | null,
  ): Promise<boolean> {
    const stops = this.#stops;
    const isRunning = this.#track !== null && (await areUpdatesRunning().catch(() => false));
    // When the user has withdrawn the permission or switched the phone's location off, updates go on running but bring no
    // positions.
    if (!(await isAllowed().catch(() => false))) {
      await this.stopTracking();
      return false;
    }
    // The user may have taken long to answer, and the shift be over by now.
    if (stops !== this.#stops) return false;

    this.#followShift(userId, shiftId, assignedUnitId);
    if (isRunning && this.#runningMode === this.#mode) return true;
    try {
      await this.#run();
    } catch {
      // Updates at the former rate are better than none.
      if (!isRunning) await this.stopTracking();
    }
    return this.#track !== null;
  }

  #followShift(userId: LegacyUserId, shiftId: string, assignedUnitId?: string | null): void {
    const former = this.#track;
    const isSame = former?.userId === userId && former.shiftId === shiftId;
    const track = isSame ? former : new CrewTrack({ userId, shiftId });
    if (assignedUnitId) track.expectedUnitId = assignedUnitId;
    track.expireUnit();
    if (isSame) return;
    this.#follow(track);
    void saveTrackingContext({ userId, shiftId });
    void former?.finish();
  }

  #follow(track: CrewTrack | null): void {
    const wasTracking = this.#track !== null;
    const isTracking = track !== null;
    this.#track = track;
    if (isTracking === wasTracking) return;

    const now = new Date().toISOString();
    if (isTracking) startSession('Balanced', now);
    else endSession(now);
    setFixHandler(isTracking ? (fix) => this.handleLocationUpdate(fix) : null);
    this.#runningMode = null;
    if (!isTracking) clearInterval(this.#timer);
    this.#listeners.forEach((listener) => listener(isTracking));
  }

  /** Starts the phone's position updates, or changes the rate of those that run. */
  async #run(): Promise<void> {
    const mode = this.#mode;
    const stops = this.#stops;
    this.#startTimer();
    const areLasting = await startUpdates(mode);
    if (this.#track) this.#runningMode = areLasting ? mode : null;
    else if (stops !== this.#stops) await stopFollowing();
  }

  #startTimer(): void {
    clearInterval(this.#timer);
    this.#timer = setInterval(() => void this.#uploadOrSample(), RATES[this.#mode].uploadEveryMs);
  }

  /**
   * Sends a position that couldn't be sent before. If there is none, asks the phone for its position, in case it reports
   * nothing by itself.
   */
  async #uploadOrSample(): Promise<void> {
    const track = this.#track;
    if (!track?.isDue(RATES[this.#mode].uploadEveryMs)) return;
    if (track.waiting > 0) return this.#upload(track);
    if (this.#isSampling) return;
    this.#isSampling = true;
    const fix = await withTimeLimit(readPosition(), SAMPLE_LIMIT_MS, 'Location').catch(() => null);
    this.#isSampling = false;
    if (fix && track === this.#track) await this.handleLocationUpdate(fix);
  }

  async #upload(track: CrewTrack): Promise<void> {
    const { outcome } = await track.upload();
    if (outcome === OFF_DUTY && track === this.#track) await this.stopTracking();
  }

  #inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
    const result = this.#lastStep.then(step);
    this.#lastStep = result.catch(() => {});
    return result;
  }
}
