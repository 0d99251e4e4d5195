import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';

import { hasDataToken } from '../supabaseData';

import { NotOurUnitError, reportPosition } from './crewPosition';
import { findCrewUnit, OFF_DUTY, type CrewUnit } from './crewUnit';
import type { PositionFix } from './fixHandler';
import { saveTrackingContext, type TrackingContext } from './trackingContext';

/** When this many positions wait, they cause an upload before its time. */
const MAX_WAITING = 10;
const UNIT_RETRY_MS = 60_000;
/**
 * How long a unit counts as the crew's once it was found. The crew may change units, and the shift may be ended elsewhere.
 */
const UNIT_FRESH_FOR_MS = 300_000;

export interface UploadResult {
  /** A position that waits is sent later, unless a newer one comes. */
  outcome: 'uploaded' | 'waiting' | typeof OFF_DUTY;
  /** What went wrong, if anything did. */
  reason: string | null;
}

/**
 * Reports the position of one crew member on one shift to dispatch. Only the newest position is sent: dispatch has no use
 * for older ones.
 */
export class CrewTrack {
  readonly userId: LegacyUserId;
  readonly shiftId: string;
  /** The crew's unit according to the caller, in case the shift names none. */
  expectedUnitId: string | null = null;

  #unit: CrewUnit | null;
  #unitAskedAt = -Infinity;
  #newest: PositionFix | null = null;
  #waiting = 0;
  #uploadedAt = -Infinity;
  #uploading: Promise<UploadResult> | null = null;
  #isFinished = false;

  constructor({ userId, shiftId, cadUnitId, ...unit }: TrackingContext) {
    this.userId = userId;
    this.shiftId = shiftId;
    this.#unit = cadUnitId ? ({ cadUnitId, ...unit } as CrewUnit) : null;
  }

  get unitId(): string | null {
    return this.#unit?.cadUnitId ?? null;
  }

  get waiting(): number {
    return this.#waiting;
  }

  add(fix: PositionFix): void {
    this.#newest = fix;
    this.#waiting += 1;
  }

  isDue(everyMs: number): boolean {
    return this.#waiting >= MAX_WAITING || Date.now() - this.#uploadedAt >= everyMs;
  }

  /** Makes the next upload look up the crew's unit again. */
  expireUnit(): void {
    this.#unitAskedAt = -Infinity;
  }

  /** Sends the newest position. Never throws: the result says what went wrong. */
  upload(): Promise<UploadResult> {
    this.#uploading ??= this.#sendNewest().finally(() => {
      this.#uploading = null;
    });
    return this.#uploading;
  }

  /** Sends the last position that still waits, to the unit that is known. */
  async finish(): Promise<void> {
    this.#isFinished = true;
    await this.#uploading;
    await this.upload();
  }

  async #sendNewest(): Promise<UploadResult> {
    const fix = this.#newest;
    if (!fix) return { outcome: 'waiting', reason: null };
    this.#newest = null;
    this.#waiting = 0;
    this.#uploadedAt = Date.now();

    const result = await this.#send(fix).catch((error) => {
      if (error instanceof NotOurUnitError) this.#unit = null;
      return { outcome: 'waiting', reason: messageOf(error) } as const;
    });
    if (result.outcome === 'waiting' && !this.#newest) this.add(fix);
    return result;
  }

  async #send(fix: PositionFix): Promise<UploadResult> {
    if (!hasDataToken()) return { outcome: 'waiting', reason: 'Nobody is signed in' };
    const unit = await this.#findUnit();
    if (unit === OFF_DUTY) return { outcome: OFF_DUTY, reason: null };
    if (!unit) return { outcome: 'waiting', reason: 'The shift has no unit yet' };
    return { outcome: 'uploaded', reason: await reportPosition(this, unit, fix) };
  }

  async #findUnit(): Promise<CrewUnit | typeof OFF_DUTY | null> {
    const known = this.#unit;
    if (this.#isFinished) return known;
    if (Date.now() - this.#unitAskedAt < (known ? UNIT_FRESH_FOR_MS : UNIT_RETRY_MS)) return known;
    this.#unitAskedAt = Date.now();

    const found = await findCrewUnit(this.userId, this.shiftId, this.expectedUnitId).catch((error) => {
      if (known) return known;
      throw error;
    });
    this.#unit = found === OFF_DUTY ? null : found;
    if (!this.#isFinished && found !== known) {
      await saveTrackingContext({ userId: this.userId, shiftId: this.shiftId, ...this.#unit });
    }
    return found;
  }
}
