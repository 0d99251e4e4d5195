import { comingScreen } from '../../components/comingScreen';
import { fullScreenModal, plainCard, risingCard } from '../../lib/presentations';
import type { Routes } from '../../lib/routes';

/** Also for screens that don't need it themselves: telemetry tells by it which chart was open. */
type OfChart = { chartId: string };

/** Intake starts with or without an event. */
type Intake = { eventId?: string; eventName?: string } | undefined;

type RecordRoutes = {
  PatientList: { eventId: string; eventName?: string };
  ChartDetail: OfChart & { initialTab?: 'details' | 'vitals' | 'treatments' | 'actions' | 'chat' };
  ProviderPicker: { eventId: string; currentProviderBubbleId?: string };
  DrugPicker: { currentSelections: string[] };
};

type IntakeRoutes = {
  ChartIntakeMode: Intake;
  CreatePatientWizard: Intake;
  FastTrackQuickEntry: Intake;
  ReceiveFromUnit: { eventId?: string; facilityName?: string } | undefined;
  MissedChartEventPicker: undefined;
  /** As "1990-12-31", or empty. */
  DOBPicker: { currentDob: string };
  ChiefComplaintPicker: { patientType: 'injured' | 'sick'; currentComplaint: string };
  InterventionPicker: { currentSelections: string[] };
  UnitPicker: { eventId: string; currentUnitId: string };
  IncidentPicker: { eventId: string; currentIncidentId: string };
};

/** The values that the keypads take are texts, empty or absent where there is none. */
type ClinicalRoutes = {
  /** Edits a set of vitals that is given as JSON, or adds one. */
  AddVital: OfChart & { existingVital?: string };
  BPInput: OfChart & { systolic?: string; diastolic?: string };
  HRInput: OfChart & { value?: string; rhythm?: string; quality?: string };
  RespInput: OfChart & { value?: string; quality?: string; effort?: string };
  SpO2Input: OfChart & { value?: string };
  TempInput: OfChart & { value?: string };
  BGLInput: OfChart & { value?: string };
  /** Edits a treatment that is given as JSON, or adds one. */
  AddTreatment: OfChart & { existingTreatment?: string; preselectedType?: string };
  DosagePicker: {
    title?: string;
    currentDose?: string;
    unit?: string;
    /** A JSON list of doses. */
    presets?: string;
    fieldKey: string;
  };
  EditDemographics: OfChart;
  CardiacArrestWizard: OfChart;
  CodeFreezeWizard: OfChart;
  CodePurpleWizard: OfChart;
  /** Writes one text column of the chart. */
  NarrativeEditor: OfChart & { field: string; initialValue: string; title: string };
};

type CloseOutRoutes = {
  HospitalTransportList: { eventId: string; eventName?: string };
  DispositionPicker: OfChart;
  DispositionDetail: OfChart & {
    key: 'DISCHARGE' | 'REFUSED_CARE' | 'REFUSED_TRANSPORT' | 'TRANSPORTED' | 'ELOPED' | 'DECEASED';
  };
  LinkCad: OfChart;
  GuardianAuth: OfChart & { patientName?: string };
  GuardianInfo: OfChart & { guardianName?: string; guardianPhone?: string };
  /** Completes a request for consent, or records a consent that nobody asked for before. */
  GuardianManualComplete: OfChart & {
    authId?: string | null;
    prefilledGuardianName?: string;
    prefilledRelationship?: string;
  };
  GuardianOverride: OfChart;
  SignatureCapture: OfChart & {
    sigType: 'patient' | 'witness' | 'discharge' | 'suture_release';
    existingSignatureData?: string;
    existingSignerName?: string;
    existingSignerRelation?: string;
  };
  TransferRequest: OfChart & { isActive: boolean };
  PendingTransportDetail: OfChart;
};

/** Each field narrows the search. */
export interface ChartLookupQuery {
  patientName?: string;
  /** The medical record number. */
  slug?: string;
  dob?: string;
  fromDate?: string;
  toDate?: string;
  eventName?: string;
}

type LookupRoutes = {
  ChartLookup: undefined;
  ChartLookupResults: { query: ChartLookupQuery };
  Sv3ChartDetail: { bubbleId: string };
};

export type ChartRoutes = RecordRoutes & IntakeRoutes & ClinicalRoutes & CloseOutRoutes & LookupRoutes;

export const chartRoutes: Routes<ChartRoutes> = {
  PatientList: { getComponent: comingScreen },
  ChartDetail: { getComponent: comingScreen, getId: ({ params }) => params.chartId },
  ProviderPicker: { getComponent: comingScreen },
  DrugPicker: { getComponent: comingScreen, options: plainCard },

  ChartIntakeMode: { getComponent: comingScreen, options: risingCard },
  CreatePatientWizard: { getComponent: comingScreen, options: risingCard },
  FastTrackQuickEntry: { getComponent: comingScreen },
  ReceiveFromUnit: { getComponent: comingScreen, options: plainCard },
  MissedChartEventPicker: { getComponent: comingScreen },
  DOBPicker: { getComponent: comingScreen },
  ChiefComplaintPicker: { getComponent: comingScreen, options: plainCard },
  InterventionPicker: { getComponent: comingScreen, options: plainCard },
  UnitPicker: { getComponent: comingScreen },
  IncidentPicker: { getComponent: comingScreen },

  AddVital: { getComponent: comingScreen },
  BPInput: { getComponent: comingScreen },
  HRInput: { getComponent: comingScreen },
  RespInput: { getComponent: comingScreen },
  SpO2Input: { getComponent: comingScreen },
  TempInput: { getComponent: comingScreen },
  BGLInput: { getComponent: comingScreen },
  AddTreatment: { getComponent: comingScreen },
  DosagePicker: { getComponent: comingScreen },
  EditDemographics: { getComponent: comingScreen },
  CardiacArrestWizard: { getComponent: comingScreen, options: fullScreenModal },
  CodeFreezeWizard: { getComponent: comingScreen, options: fullScreenModal },
  CodePurpleWizard: { getComponent: comingScreen, options: fullScreenModal },
  NarrativeEditor: { getComponent: comingScreen, options: plainCard },

  HospitalTransportList: { getComponent: comingScreen },
  DispositionPicker: { getComponent: comingScreen },
  DispositionDetail: { getComponent: comingScreen },
  LinkCad: { getComponent: comingScreen },
  GuardianAuth: { getComponent: comingScreen },
  GuardianInfo: { getComponent: comingScreen, options: plainCard },
  GuardianManualComplete: { getComponent: comingScreen, options: plainCard },
  GuardianOverride: { getComponent: comingScreen, options: plainCard },
  SignatureCapture: { getComponent: comingScreen },
  TransferRequest: { getComponent: comingScreen },
  PendingTransportDetail: { getComponent: comingScreen },

  ChartLookup: { getComponent: comingScreen },
  ChartLookupResults: { getComponent: comingScreen },
  Sv3ChartDetail: { getComponent: comingScreen },
};
