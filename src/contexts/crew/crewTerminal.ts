import { AppState } from 'react-native';

import { appendMdtStatusLog, fetchActiveIncident } from '@/api/crew/incident';
import { loadChartingAhead } from '@/api/charts/loadAhead';
import { fetchPostLocation, type PostLocation } from '@/api/crew/post';
import { fetchFacilityLocation, seedTentGhostUnits, type FacilityAssignment } from '@/api/crew/tent';
import {
  resolveUserCadUnit,
  updateUnitStatusMdt,
  type AssignedCadUnit,
  type UnitStatusResult,
} from '@/api/crew/unit';
import { isCalledOff, withIncidentChanges, type ActiveIncident } from '@/api/dispatch/activeIncident';
import { isUnitOOS } from '@/api/dispatch/vocabulary';
import { eventOf } from '@/api/events/facts';
import type { LegacyUserId } from '@/lib/ids';
import { shareNextRun } from '@/lib/state/shareNextRun';
import { afterStart } from '@/lib/state/afterStart';
import { createStore } from '@/lib/state/store';
import { messageOf } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { keep, loadAhead, readKept, type ReadName } from '@/services/data/reads';
import { playDispatchAlert } from '@/services/device/alertSound';
import { feel } from '@/services/device/feel';
import { readStoredJson, storeJson } from '@/services/storedJson';
import { getCurrentAuthUserId } from '@/services/supabaseData';

import { createAlertOnce } from './alertOnce';
import { showCallNumber } from './callNumber';

/** Somebody at work on a shift. */
export interface CrewMember {
  userId: LegacyUserId;
  /** The initials that sign the crew member's lines in a call's log. */
  initials: string;
  shiftId: string;
  checkedInAt: string | null;
  eventId: string | null;
  unitId: string | null;
  facilityId: string | null;
  role: string | null;
}

export interface OosAlertInfo {
  reason: string;
  location: string | null;
  notes: string | null;
  statusChangedAt: string | null;
}

export interface CrewState {
  /** As the server has told it: without `ownStep`. */
  unit: AssignedCadUnit | null;
  /** The status that the user has just set, until the phone hears of a newer one, whoever has set that. */
  ownStep: { status: string; end: (result: UnitStatusResult) => void } | null;
  incident: ActiveIncident | null;
  postLocation: PostLocation | null;
  /** The tent where a crew member without a unit works. */
  facilityAssignment: FacilityAssignment | null;
  /** Whether the server has told where the user works, since they checked in or the app started. */
  isTold: boolean;
  /** Whether the server couldn't be asked the last time. */
  failed: boolean;
  isLoading: boolean;
  isSheetOpen: boolean;
  showReadyUp: boolean;
}

const NOTHING: CrewState = {
  unit: null,
  ownStep: null,
  incident: null,
  postLocation: null,
  facilityAssignment: null,
  isTold: false,
  failed: false,
  isLoading: false,
  isSheetOpen: false,
  showReadyUp: false,
};

/** In these statuses a unit is busy with a call, and a new post can wait. */
const BUSY = ['En Route', 'On Scene', 'Patient Contact', 'Transporting', 'Arrival'];
/** How long a new call may take to load. After that, the phone rings and shows only the call's number. */
const RINGS_AFTER_MS = 3_000;
const READY_UP_LEFT = 'mdt_ready_up_left';
/**
 * How long a user who wants to leave waits for news of their call. It is longer while nothing is known yet, since they may
 * have a patient.
 */
const readLimitMs = ({ isTold }: CrewState) => (isTold ? 3_000 : 10_000);

/** Out of service for a while, as against logged off. */
export const isOutForNow = (status: string) => isUnitOOS(status) && status !== 'OOS - Logged Off';

/** What the crew member's unit is doing and has been told, kept up to date by reads and by live rows. */
export function createCrewTerminal() {
  const { current, change, subscribe } = createStore(NOTHING);
  const alerts = {
    incident: createAlertOnce<ActiveIncident>({
      ring: ({ incidentNum }) => ringForCall(String(incidentNum)),
      idOf: ({ id }) => id,
      storageKey: 'mdt_alerted_incident_id',
    }),
    post: createAlertOnce<string>({ ring, idOf: (name) => name, storageKey: 'mdt_alerted_post' }),
    outOfService: createAlertOnce<OosAlertInfo>({ ring, idOf: ({ reason }) => reason }),
  };
  /**
   * Called when the unit no longer has its call. `closed` is the call if dispatch closed it before the unit met a patient.
   */
  let onIncidentCleared: ((closed: ActiveIncident | null) => void) | null = null;

  let member: CrewMember | null = null;
  /** Counts what happens here. An answer of the server is out of date if this has changed since the question. */
  let changeCount = 0;
  let lastPost: string | null = null;
  /** The number of the call in the latest push, until the call has been shown or the server has told what holds now. */
  let pushedCallNumber: string | null = null;
  const seededEvents = new Set<string>();

  /** Follows this crew member's unit from now on. Null when nobody is at work. */
  function follow(next: CrewMember | null): void {
    const goesOn = staysAtWork(member, next);
    member = next;
    changeCount++;
    if (!goesOn) {
      lastPost = pushedCallNumber = null;
      Object.values(alerts).forEach(({ dropWaiting }) => dropWaiting());
      change(NOTHING);
      if (next) void showKept(next);
      // What the crew is offered depends on whether their event is dispatched.
      if (next?.eventId) loadAhead(eventOf(next.eventId));
      // The first patient may come where there is no signal.
      if (next) afterStart(() => loadChartingAhead(next.userId));
    }
    if (next) void refresh();
  }

  /** Whoever starts the app without a network still sees where they were sent. */
  async function showKept(asked: CrewMember): Promise<void> {
    const kept = await readKept<KeptAssignment>(keptName(asked));
    const isWanted = member?.userId === asked.userId && member.shiftId === asked.shiftId;
    if (kept && isWanted && !current().isTold) change(kept);
  }

  /** Loads the unit and its call. Never throws: what is known stays until the server answers. */
  const refresh = shareNextRun(async () => {
    const asked = member;
    if (!asked) return;
    change({ isLoading: true });
    try {
      let step: number;
      do {
        step = changeCount;
        const unit = await resolveUserCadUnit(asked.userId, asked.shiftId, asked);
        const [incident, facilityAssignment] = await Promise.all([
          unit?.activeIncidentId ? fetchActiveIncident(unit.activeIncidentId) : null,
          unit ? null : readFacility(asked),
        ]);
        if (member !== asked) return;
        if (step === changeCount) take(unit, incident, facilityAssignment);
      } while (step !== changeCount);
      pushedCallNumber = null;
      change({ failed: false });
    } catch (error) {
      if (member === asked) change({ failed: true });
      console.warn('[MDT] resolve failed:', messageOf(error));
    } finally {
      if (member === asked) change({ isLoading: false });
    }
  });

  async function readFacility(asked: CrewMember): Promise<FacilityAssignment | null> {
    const { facilityId, shiftId, eventId, role } = asked;
    if (!facilityId) return null;
    const known = current().facilityAssignment;
    if (known?.shiftId === shiftId && known.facilityBubbleId === facilityId) return known;
    const location = await fetchFacilityLocation(facilityId);
    if (eventId && !seededEvents.has(eventId)) {
      seededEvents.add(eventId);
      void seedTentGhostUnits(eventId).catch(() => {});
    }
    return {
      shiftId,
      eventId: eventId ?? '',
      role,
      facilityBubbleId: facilityId,
      latitude: location?.latitude ?? null,
      longitude: location?.longitude ?? null,
      incidentLocationBubbleId: location?.incidentLocationBubbleId ?? null,
      facilityName: location?.facilityName ?? '',
    };
  }

  /** Shows the unit as it is now, and tells the crew what is new to them. */
  function take(
    unit: AssignedCadUnit | null,
    incident: ActiveIncident | null,
    facilityAssignment = current().facilityAssignment,
  ): void {
    const before = current();
    const isSheetOpen = before.isSheetOpen && incident !== null;
    const isSameStatus = unit && before.unit && nameStatus(unit) === nameStatus(before.unit);
    const ownStep = isSameStatus ? before.ownStep : null;
    change({ unit, ownStep, incident, facilityAssignment, isSheetOpen, isTold: true });
    if (unit && !ownStep) before.ownStep?.end({ ok: true, unit });
    if (String(incident?.incidentNum) === pushedCallNumber) pushedCallNumber = null;
    if (member) keep(keptName(member), { unit, incident, facilityAssignment } satisfies KeptAssignment);

    if (!unit?.activeIncidentId || isCalledOff(incident, unit.status)) {
      alerts.incident.takeBack();
      if (before.incident && !isCalledOff(before.incident, before.unit?.status))
        onIncidentCleared?.(incident);
    } else if (incident && unit.status === 'Assigned') {
      // Dispatch may send a crew that had already set out to the same call once more.
      if (before.incident?.id === incident.id && before.unit?.status !== 'Assigned')
        alerts.incident.takeBack();
      void alerts.incident.raise(incident);
    } else if (incident && unit.status === 'En Route') {
      // A colleague may set out before this phone has heard of the call.
      void tellUnlessReported(incident);
    }

    if (!unit || !isOutForNow(unit.status)) alerts.outOfService.takeBack();
    else if (before.unit?.id === unit.id && !isOutForNow(before.unit.status)) {
      void alerts.outOfService.raise({
        reason: unit.oosReason ?? unit.status,
        location: unit.oosLocation,
        notes: unit.oosNotes,
        statusChangedAt: unit.statusChangedAt,
      });
    }

    if (unit?.status === 'Start of Shift' && unit.crewSlot) void askWhetherReady(unit);
    followPost(unit);
  }

  /** Announces a call, unless the user has reported it themselves. */
  async function tellUnlessReported(incident: ActiveIncident): Promise<void> {
    const ownId = await getCurrentAuthUserId().catch(() => '');
    if (current().incident?.id !== incident.id) return;
    if (incident.createdBy === ownId) alerts.incident.markKnown(incident.id);
    else void alerts.incident.raise(incident);
  }

  async function askWhetherReady(unit: AssignedCadUnit): Promise<void> {
    if (current().showReadyUp || (await readStoredJson(READY_UP_LEFT)) === tourOf(unit, member)) return;
    if (current().unit?.status === 'Start of Shift') change({ showReadyUp: true });
  }

  function followPost(unit: AssignedCadUnit | null): void {
    if (!unit) return change({ postLocation: null });
    const name = unit.post?.trim() || null;
    const isNew = name !== lastPost;
    // Back at a former post, the crew is told again.
    if (!name || (isNew && lastPost !== null)) alerts.post.takeBack();
    if (isNew) {
      lastPost = name;
      change({ postLocation: null });
    }
    if (name) void locatePost(name, unit);
    const isPutOff = unit.activeIncidentId || BUSY.includes(unit.status) || isUnitOOS(unit.status);
    if (isPutOff) alerts.post.dropWaiting();
    else if (name) void alerts.post.raise(name);
  }

  /** Looks the post up each time, since somebody may have corrected its place on the map. */
  async function locatePost(name: string, { id, eventId }: AssignedCadUnit): Promise<void> {
    const location = await fetchPostLocation(name, eventId).catch(() => undefined);
    const isWanted = lastPost === name && current().unit?.id === id;
    if (isWanted && location !== undefined) change({ postLocation: location });
  }

  /**
   * Takes a push about a call. It may come where the live connection doesn't reach, or before the phone knows that its owner
   * is at work. With `isRelief`, the user joins a crew that is already with its patient, and learns of the call only by this
   * push.
   */
  async function hearOfCall(incidentNum: string, isRelief = false): Promise<void> {
    pushedCallNumber = String(current().incident?.incidentNum) === incidentNum ? null : incidentNum;
    changeCount++;
    await withTimeLimit(refresh(), RINGS_AFTER_MS, 'new call').catch(() => {});
    const { incident } = current();
    if (isRelief && incident && String(incident.incidentNum) === incidentNum)
      return tellUnlessReported(incident);
    if (pushedCallNumber !== incidentNum) return;
    pushedCallNumber = null;
    ringForCall(incidentNum);
  }

  /**
   * The call that would have no crew any more if the user left. Null if there is none, undefined while the server hasn't
   * told.
   */
  async function readCall(): Promise<ActiveIncident | null | undefined> {
    await withTimeLimit(refresh(), readLimitMs(current()), 'own call').catch(() => {});
    const { unit, incident, isTold, failed } = current();
    const staysManned = unit?.crewData?.some(
      (one) => one.checked_in && one.bubble_user_id !== member?.userId,
    );
    if (isCalledOff(incident, unit?.status) || (staysManned && !failed)) return null;
    return incident ?? (member && !isTold ? undefined : null);
  }

  /** Takes over a live row of the unit. */
  async function takeUnitRow(row: Record<string, unknown>): Promise<void> {
    const { unit: held } = current();
    if (!held || row.id !== held.id || isBefore(row.status_changed_at, held.statusChangedAt)) return;
    await showUnit(held, withUnitChanges(held, row));
  }

  async function showUnit(held: AssignedCadUnit, unit: AssignedCadUnit): Promise<void> {
    // The live row doesn't say enough here: a tent's resting unit belongs to nobody, and only the server knows whether the
    // user is on the crew of a unit that begins its shift.
    const isForServer = unit.status === 'OOS - Tent Standby' || unit.status === 'Start of Shift';
    if (isForServer && unit.status !== held.status) return refresh();
    if (isSameUnit(unit, held)) return;
    changeCount++;
    const callId = unit.activeIncidentId;
    const { incident } = current();
    if (!callId || callId === incident?.id) return take(unit, callId ? incident : null);
    try {
      const call = await fetchActiveIncident(callId);
      if (current().unit !== held) return refresh();
      changeCount++;
      take(unit, call);
    } catch {
      await refresh();
    }
  }

  function takeIncidentRow(row: Record<string, unknown>): void {
    const { unit, incident } = current();
    if (incident?.id !== row.id) return;
    changeCount++;
    take(unit, withIncidentChanges(incident!, row));
  }

  /**
   * Shows the unit's new status at once, and takes it back if it can't be saved. Resolves with the answer, or before it with
   * news of a newer status.
   */
  async function updateUnitStatus(status: string): Promise<UnitStatusResult> {
    const { unit } = current();
    if (!unit) return { ok: false, code: null, message: 'No unit assigned.' };
    if (unit.activeIncidentId) alerts.incident.markKnown(unit.activeIncidentId);
    return new Promise((end) => {
      const ownStep = { status, end };
      change({ ownStep });
      void sendStatus(unit, status).then((result) => {
        if (current().ownStep === ownStep) change({ ownStep: null });
        end(result);
      });
    });
  }

  async function sendStatus(unit: AssignedCadUnit, status: string): Promise<UnitStatusResult> {
    const result = await updateUnitStatusMdt(unit.bubbleId, status, undefined, unit.statusChangedAt);
    if (!result.ok) return result;
    // The unit may have the same status, but on its next call.
    const isDone =
      result.unit.status === status &&
      (result.unit.activeIncidentId ?? unit.activeIncidentId) === unit.activeIncidentId;
    if (isDone && unit.activeIncidentId && unit.unitIdSearchable && member) {
      void appendMdtStatusLog(unit.activeIncidentId, unit.unitIdSearchable, status, member.initials);
    }
    const held = current().unit;
    // If the phone has already heard of this status, it may also know of a later change, such as a new post.
    if (held?.id === unit.id && isBefore(held.statusChangedAt, result.unit.statusChangedAt))
      await showUnit(held, { ...result.unit, crewSlot: held.crewSlot });
    return result;
  }

  function dismissReadyUp(): void {
    const { unit } = current();
    change({ showReadyUp: false });
    if (unit) void storeJson(READY_UP_LEFT, tourOf(unit, member));
  }

  return {
    current,
    subscribe,
    follow,
    hearOfCall,
    takeUnitRow,
    takeIncidentRow,
    showWaitingAlerts: () => Object.values(alerts).forEach(({ showWaiting }) => showWaiting()),
    operations: {
      refresh,
      readCall,
      updateUnitStatus,
      dismissReadyUp,
      requestReadyUp: () => change({ showReadyUp: true }),
      setSheetOpen: (isSheetOpen: boolean) => change({ isSheetOpen }),
      setOnIncidentAssigned: alerts.incident.setShow,
      setOnIncidentCleared: (next: typeof onIncidentCleared) => void (onIncidentCleared = next),
      setOnPostAssigned: alerts.post.setShow,
      setOnOosAssigned: alerts.outOfService.setShow,
    },
  };
}

type KeptAssignment = Pick<CrewState, 'unit' | 'incident' | 'facilityAssignment'>;

/** Whether the user goes on working as before. Their next shift at the same place interrupts nothing. */
const staysAtWork = (before: CrewMember | null, next: CrewMember | null) =>
  before?.userId === next?.userId &&
  (before?.shiftId === next?.shiftId ||
    (['eventId', 'unitId', 'facilityId'] as const).every((place) => before?.[place] === next?.[place]));

const keptName = ({ userId, shiftId }: Pick<CrewMember, 'userId' | 'shiftId'>): ReadName => [
  'crew',
  userId,
  shiftId,
];

/** The call that somebody on this shift was last known to be on. */
export async function readKeptCall(userId: LegacyUserId, shiftId: string): Promise<ActiveIncident | null> {
  const { unit, incident } = (await readKept<KeptAssignment>(keptName({ userId, shiftId }))) ?? {};
  return (!isCalledOff(incident, unit?.status) && incident) || null;
}

function ringForCall(incidentNum: string): void {
  if (AppState.currentState === 'background' || !showCallNumber(incidentNum)) ring();
}

function ring(): void {
  void playDispatchAlert().catch(() => {});
  feel('warning');
}

/** Tells a unit's status from the same status at another time. */
const nameStatus = ({ id, statusChangedAt }: AssignedCadUnit) => `${id} ${Date.parse(statusChangedAt ?? '')}`;

/**
 * Names the time from one start of the unit to the next, for a user who stays checked in. In that time, whoever has put off
 * getting ready isn't asked again.
 */
const tourOf = (unit: AssignedCadUnit, member: CrewMember | null) =>
  `${nameStatus(unit)} ${Date.parse(member?.checkedInAt ?? '')}`;

const isBefore = (time: unknown, other: string | null) =>
  typeof time === 'string' && other !== null && Date.parse(time) < Date.parse(other);

const LIVE_COLUMNS = {
  unitIdSearchable: 'unit_id_searchable',
  status: 'status',
  oosReason: 'oos_reason',
  oosLocation: 'oos_location',
  oosNotes: 'oos_notes',
  statusChangedAt: 'status_changed_at',
  activeIncidentId: 'active_incident_id',
  post: 'post',
  crew1: 'crew_1',
  crew2: 'crew_2',
  crewData: 'crew_data',
} as const satisfies Partial<Record<keyof AssignedCadUnit, string>>;

/** The unit with the changes of a live row. A column that the row lacks keeps its value. */
function withUnitChanges(held: AssignedCadUnit, row: Record<string, unknown>): AssignedCadUnit {
  const told = Object.entries(LIVE_COLUMNS).filter(([, column]) => row[column] !== undefined);
  return { ...held, ...Object.fromEntries(told.map(([field, column]) => [field, row[column]])) };
}

/** Whether a live row has changed nothing that the crew sees. Most rows only bring a new position. */
const isSameUnit = (one: AssignedCadUnit, other: AssignedCadUnit) =>
  (Object.keys(LIVE_COLUMNS) as (keyof typeof LIVE_COLUMNS)[]).every(
    (field) => JSON.stringify(one[field]) === JSON.stringify(other[field]),
  );
