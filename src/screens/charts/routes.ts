/*
 * Declares the chart screens in two halves: the types say which parameters each screen takes, and
 * the table says which component and presentation it gets. The types are written in groups and
 * joined into `ChartRoutes`, which screens use to type their `route` and `navigation`. The vital
 * screens bring both halves from their own folder. A new screen needs its parameters in a group
 * and an entry in the table under the same name.
 */
import type { ChartLookupQuery } from '@/api/charts/chartLookup';
import type { ChartChatKind } from '@/api/chat/careTeamChat';
import { fullScreenModal, plainCard, risingCard } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { GuardianAuthScreen } from './consent/GuardianAuthScreen';
import { GuardianInfoScreen } from './consent/GuardianInfoScreen';
import { GuardianManualCompleteScreen } from './consent/GuardianManualCompleteScreen';
import { GuardianOverrideScreen } from './consent/GuardianOverrideScreen';
import { SignatureCaptureScreen } from './consent/SignatureCaptureScreen';
import { DispositionDetailScreen } from './closeOut/DispositionDetailScreen';
import { DispositionPickerScreen } from './closeOut/DispositionPickerScreen';
import { HospitalTransportListScreen } from './closeOut/HospitalTransportListScreen';
import { LinkCadScreen } from './closeOut/LinkCadScreen';
import { PendingTransportDetailScreen } from './closeOut/PendingTransportDetailScreen';
import { TransferRequestScreen } from './closeOut/TransferRequestScreen';
import { FastTrackQuickEntryScreen } from './intake/fastTrack/FastTrackQuickEntryScreen';
import { ReceiveFromUnitScreen } from './intake/handOff/ReceiveFromUnitScreen';
import { MissedChartEventPickerScreen } from './intake/missed/MissedChartEventPickerScreen';
import { InterventionPickerScreen } from './intake/pickers/InterventionPickerScreen';
import { ChartIntakeModeScreen } from './intake/ChartIntakeModeScreen';
import { ChiefComplaintPickerScreen } from './intake/pickers/ChiefComplaintPickerScreen';
import { DOBPickerScreen } from './intake/pickers/DOBPickerScreen';
import { IncidentPickerScreen } from './intake/pickers/IncidentPickerScreen';
import { UnitPickerScreen } from './intake/pickers/UnitPickerScreen';
import { CreatePatientWizardScreen } from './intake/wizard/CreatePatientWizardScreen';
import { PatientListScreen } from './list/PatientListScreen';
import { ChartDetailScreen } from './record/ChartDetailScreen';
import { DrugPickerScreen } from './record/pickers/DrugPickerScreen';
import { ProviderPickerScreen } from './record/pickers/ProviderPickerScreen';
import { ChartLookupResultsScreen } from './lookup/ChartLookupResultsScreen';
import { ChartLookupScreen } from './lookup/ChartLookupScreen';
import { Sv3ChartDetailScreen } from './lookup/Sv3ChartDetailScreen';
import { NarrativeEditorScreen } from './notes/NarrativeEditorScreen';
import { CardiacArrestWizard } from './protocols/CardiacArrestWizard';
import { CodeFreezeWizard } from './protocols/CodeFreezeWizard';
import { CodePurpleWizard } from './protocols/CodePurpleWizard';
import { AddTreatmentScreen } from './treatments/AddTreatmentScreen';
import { DosagePickerScreen } from './treatments/DosagePickerScreen';
import { EditDemographicsScreen } from './demographics/EditDemographicsScreen';
import { vitalRoutes, type VitalRoutes } from './vitals/routes';

/** Some screens get the chart's id only so that telemetry can tell which chart was open. */
type OfChart = { chartId: string };

/** A patient who wasn't charted when they were treated. The crew must say when that was. */
export interface MissedPatient {
  /** The moment at which the time picker opens. */
  seenAround: string;
  /** The event's time zone. Empty for the phone's own. */
  timeZone: string;
}

/** Intake starts with or without an event. */
type Intake = { eventId?: string; eventName?: string } & Partial<MissedPatient>;
/** `continues` is the chart id of a patient whose entries are on the phone. The form then opens with them. */
type IntakeForm = Intake & { continues?: string };

/** The key of the screen that takes the choice. If that is a chart's own screen, `openInTabs` needs the key. */
type Opened = { openedBy?: string };

/**
 * Screens around an open chart. The two pickers return nothing through the route; they leave their
 * result in a slot of `pickerResults`, where the opener takes it.
 */
type RecordRoutes = {
  PatientList: { eventId: string; eventName?: string };
  ChartDetail: OfChart & {
    /**
     * Both this and `conversation` are requests and not lasting state. `useAsked` carries them out
     * and then sets them to undefined, so that the same tab can be asked for a second time.
     */
    initialTab?: 'details' | 'vitals' | 'treatments' | 'actions' | 'chat';
    conversation?: ChartChatKind;
  };
  /**
   * An empty `eventId` is allowed: the picker then loads nobody and offers only the user. Without
   * `currentProviderBubbleId` it marks the user.
   */
  ProviderPicker: { eventId: string; currentProviderBubbleId?: string } & Opened;
  /**
   * `currentSelections` holds the names of drugs, not their ids.
   */
  DrugPicker: { currentSelections: string[] } & Opened;
};

/**
 * Screens that lead to a new chart, so none of them has a `chartId` yet. Where `undefined` is
 * allowed, the screen can be opened without parameters and must not read a field from them
 * unchecked.
 */
type IntakeRoutes = {
  /**
   * The event and the two fields of a missed patient are each optional by themselves, so the type
   * doesn't promise that a time comes with its zone.
   */
  ChartIntakeMode: Intake | undefined;
  CreatePatientWizard: IntakeForm | undefined;
  FastTrackQuickEntry: IntakeForm | undefined;
  ReceiveFromUnit: { eventId?: string; facilityName?: string } | undefined;
  MissedChartEventPicker: undefined;
  /** `currentDob` is a date such as 1990-12-31, or empty. */
  DOBPicker: { currentDob: string };
  ChiefComplaintPicker: { patientType: 'injured' | 'sick'; currentComplaint: string };
  /**
   * A list of strings like the one for `DrugPicker`, but without `openedBy`.
   */
  InterventionPicker: { currentSelections: string[] };
  UnitPicker: { eventId: string; currentUnitId: string };
  IncidentPicker: { eventId: string; currentIncidentId: string };
};

/**
 * Screens that write clinical entries. Structured values, such as a treatment or a list of doses,
 * travel as JSON text, so the receiving screen has to parse them.
 */
type ClinicalRoutes = {
  /** Edits a treatment that is given as JSON, or adds one. */
  AddTreatment: OfChart & { existingTreatment?: string; preselectedType?: string };
  DosagePicker: {
    title?: string;
    currentDose?: string;
    unit?: string;
    /** A JSON list of doses. */
    presets?: string;
    /**
     * The one parameter that is required here; title, dose, unit and presets may all be missing.
     */
    fieldKey: string;
  };
  EditDemographics: OfChart;
  CardiacArrestWizard: OfChart;
  CodeFreezeWizard: OfChart;
  CodePurpleWizard: OfChart;
  /** Writes one text column of the chart. */
  NarrativeEditor: OfChart & { field: string; initialValue: string; title: string };
};

/**
 * Screens that finish a chart: disposition, transport, consent and signatures. Apart from the
 * transport list, which belongs to an event, each is tied to one chart.
 */
type CloseOutRoutes = {
  HospitalTransportList: { eventId: string; eventName?: string };
  DispositionPicker: OfChart;
  DispositionDetail: OfChart & {
    /**
     * A closed set, so a caller that holds the key as a plain string has to narrow it first.
     */
    key: 'DISCHARGE' | 'REFUSED_CARE' | 'REFUSED_TRANSPORT' | 'TRANSPORTED' | 'ELOPED' | 'DECEASED';
  };
  LinkCad: OfChart;
  GuardianAuth: OfChart & { patientName?: string };
  GuardianInfo: OfChart & { guardianName?: string; guardianPhone?: string };
  /** Records a guardian's spoken answer, for an open request or without one. */
  GuardianManualComplete: OfChart & {
    /**
     * May be null as well as absent, so a caller can pass on an id that it doesn't have without a
     * check.
     */
    authId?: string | null;
    prefilledGuardianName?: string;
    prefilledRelationship?: string;
  };
  GuardianOverride: OfChart;
  SignatureCapture: OfChart & {
    /**
     * Tells the one signature screen whose signature, or which kind, it is taking. The
     * `existing...` fields below are optional, for a signature that was given before.
     */
    sigType: 'patient' | 'witness' | 'discharge' | 'suture_release';
    existingSignatureData?: string;
    existingSignerName?: string;
    existingSignerRelation?: string;
  };
  TransferRequest: OfChart & { isActive: boolean };
  PendingTransportDetail: OfChart;
};

/**
 * Screens that look up charts.
 */
type LookupRoutes = {
  ChartLookup: undefined;
  /**
   * The question travels, not the answer: the results screen is given the query.
   */
  ChartLookupResults: { query: ChartLookupQuery };
  /**
   * Has a `bubbleId` and no `chartId`, so code that looks for a `chartId` in the parameters finds
   * none on this screen.
   */
  Sv3ChartDetail: { bubbleId: string };
};

/**
 * An intersection, so a screen name may stand in only one group. If two groups declared it with
 * different parameters, a caller would have to satisfy both at once.
 */
export type ChartRoutes = RecordRoutes &
  IntakeRoutes &
  VitalRoutes &
  ClinicalRoutes &
  CloseOutRoutes &
  LookupRoutes;

/**
 * The spread of `vitalRoutes` sits in the middle, and in an object literal the later entry wins: a
 * name repeated below it would replace the vital screen, and one repeated above would be replaced.
 */
export const chartRoutes: Routes<ChartRoutes> = {
  PatientList: { getComponent: () => PatientListScreen },
  ChartDetail: {
    // The function reads the imported screen when it is called and not while this table is built,
    // so a cycle of imports can't freeze an undefined component into the table.
    getComponent: () => ChartDetailScreen,
    // One screen per chart: opening chart A while A is in the stack reuses its screen with the new
    // parameters, while chart B gets a screen of its own. This reuse is why a tab can be asked of
    // a chart that is already open.
    getId: ({ params }) => params.chartId,
  },
  ProviderPicker: { getComponent: () => ProviderPickerScreen },
  DrugPicker: { getComponent: () => DrugPickerScreen, options: plainCard },

  ChartIntakeMode: { getComponent: () => ChartIntakeModeScreen, options: risingCard },
  CreatePatientWizard: {
    getComponent: () => CreatePatientWizardScreen,
    options: risingCard,
  },
  FastTrackQuickEntry: { getComponent: () => FastTrackQuickEntryScreen },
  ReceiveFromUnit: { getComponent: () => ReceiveFromUnitScreen, options: plainCard },
  MissedChartEventPicker: { getComponent: () => MissedChartEventPickerScreen },
  DOBPicker: { getComponent: () => DOBPickerScreen },
  ChiefComplaintPicker: { getComponent: () => ChiefComplaintPickerScreen, options: plainCard },
  InterventionPicker: { getComponent: () => InterventionPickerScreen, options: plainCard },
  UnitPicker: { getComponent: () => UnitPickerScreen },
  IncidentPicker: { getComponent: () => IncidentPickerScreen },

  ...vitalRoutes,
  AddTreatment: { getComponent: () => AddTreatmentScreen },
  DosagePicker: { getComponent: () => DosagePickerScreen },
  EditDemographics: { getComponent: () => EditDemographicsScreen },
  CardiacArrestWizard: {
    getComponent: () => CardiacArrestWizard,
    options: fullScreenModal,
  },
  CodeFreezeWizard: { getComponent: () => CodeFreezeWizard, options: fullScreenModal },
  CodePurpleWizard: { getComponent: () => CodePurpleWizard, options: fullScreenModal },
  NarrativeEditor: { getComponent: () => NarrativeEditorScreen, options: plainCard },

  HospitalTransportList: { getComponent: () => HospitalTransportListScreen },
  DispositionPicker: { getComponent: () => DispositionPickerScreen },
  DispositionDetail: { getComponent: () => DispositionDetailScreen },
  LinkCad: { getComponent: () => LinkCadScreen },
  GuardianAuth: { getComponent: () => GuardianAuthScreen },
  GuardianInfo: { getComponent: () => GuardianInfoScreen, options: plainCard },
  GuardianManualComplete: {
    getComponent: () => GuardianManualCompleteScreen,
    options: plainCard,
  },
  GuardianOverride: { getComponent: () => GuardianOverrideScreen, options: plainCard },
  SignatureCapture: { getComponent: () => SignatureCaptureScreen },
  TransferRequest: { getComponent: () => TransferRequestScreen },
  PendingTransportDetail: { getComponent: () => PendingTransportDetailScreen },

  ChartLookup: { getComponent: () => ChartLookupScreen },
  ChartLookupResults: { getComponent: () => ChartLookupResultsScreen },
  Sv3ChartDetail: { getComponent: () => Sv3ChartDetailScreen },
};
