import { coming } from '../../components/screen/coming';
import { fullScreenModal, plainCard, risingCard } from '../../lib/navigation/presentations';
import type { Routes } from '../../lib/navigation/routes';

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
  PatientList: { getComponent: coming },
  ChartDetail: {
    getComponent: coming,
    isUninterrupted: true,
    getId: ({ params }) => params.chartId,
  },
  ProviderPicker: { getComponent: coming },
  DrugPicker: { getComponent: coming, options: plainCard },

  ChartIntakeMode: { getComponent: coming, options: risingCard },
  CreatePatientWizard: { getComponent: coming, isUninterrupted: true, options: risingCard },
  FastTrackQuickEntry: { getComponent: coming },
  ReceiveFromUnit: { getComponent: coming, options: plainCard },
  MissedChartEventPicker: { getComponent: coming },
  DOBPicker: { getComponent: coming },
  ChiefComplaintPicker: { getComponent: coming, options: plainCard },
  InterventionPicker: { getComponent: coming, options: plainCard },
  UnitPicker: { getComponent: coming },
  IncidentPicker: { getComponent: coming },

  AddVital: { getComponent: coming, isUninterrupted: true },
  BPInput: { getComponent: coming, isUninterrupted: true },
  HRInput: { getComponent: coming, isUninterrupted: true },
  RespInput: { getComponent: coming, isUninterrupted: true },
  SpO2Input: { getComponent: coming, isUninterrupted: true },
  TempInput: { getComponent: coming, isUninterrupted: true },
  BGLInput: { getComponent: coming, isUninterrupted: true },
  AddTreatment: { getComponent: coming, isUninterrupted: true },
  DosagePicker: { getComponent: coming },
  EditDemographics: { getComponent: coming, isUninterrupted: true },
  CardiacArrestWizard: { getComponent: coming, isUninterrupted: true, options: fullScreenModal },
  CodeFreezeWizard: { getComponent: coming, isUninterrupted: true, options: fullScreenModal },
  CodePurpleWizard: { getComponent: coming, isUninterrupted: true, options: fullScreenModal },
  NarrativeEditor: { getComponent: coming, isUninterrupted: true, options: plainCard },

  HospitalTransportList: { getComponent: coming },
  DispositionPicker: { getComponent: coming },
  DispositionDetail: { getComponent: coming },
  LinkCad: { getComponent: coming },
  GuardianAuth: { getComponent: coming, isUninterrupted: true },
  GuardianInfo: { getComponent: coming, isUninterrupted: true, options: plainCard },
  GuardianManualComplete: { getComponent: coming, isUninterrupted: true, options: plainCard },
  GuardianOverride: { getComponent: coming, options: plainCard },
  SignatureCapture: { getComponent: coming, isUninterrupted: true },
  TransferRequest: { getComponent: coming, isUninterrupted: true },
  PendingTransportDetail: { getComponent: coming },

  ChartLookup: { getComponent: coming },
  ChartLookupResults: { getComponent: coming },
  Sv3ChartDetail: { getComponent: coming },
};
