/** Treatments that a minor's guardian must agree to. */
const TREATMENT_DETAILS = {
  iv_inserted: 'IV started',
  medication: 'Medication administered',
  oxygen: 'Oxygen administered',
  cpr: 'CPR performed',
  suture: 'Suture',
  other: 'Treatment beyond minor first aid',
} as const;

export const TRIGGER_TREATMENT_TYPES = Object.keys(TREATMENT_DETAILS) as (keyof typeof TREATMENT_DETAILS)[];

interface ComplaintTrigger {
  group: string;
  /** Found anywhere, also inside words: "wheez" in "wheezing". */
  stems: string[];
  /** Found only as whole words: "sob" is also in "sobbing", "od" in "bloody". */
  words?: string[];
}

export const COMPLAINT_TRIGGERS: readonly ComplaintTrigger[] = [
  {
    group: 'Altered mental status',
    stems: ['altered', 'confus', 'disorient'],
    words: ['ams', 'gcs', 'altmen'],
  },
  { group: 'Nausea/vomiting', stems: ['nause', 'vomit', 'emesis', 'n/v', 'throwing up', 'threw up'] },
  {
    group: 'Asthma exacerbation',
    stems: ['asthma', 'wheez', 'bronchospasm', 'of breath', 'respiratory distress'],
    words: ['sob', 'diffbr'],
  },
  {
    group: 'Unconscious',
    stems: ['unconscious', 'unrespons', 'syncope', 'faint', 'passed out', 'passing out'],
  },
  {
    group: 'Intoxication',
    stems: ['intox', 'etoh', 'alcohol', 'drunk', 'overdose', 'under the influence'],
    words: ['od'],
  },
  { group: 'Allergic reaction', stems: ['allerg', 'anaphyl', 'hives', 'urticaria', 'angioedema'] },
];

export interface GuardianReason {
  category: 'not_alert' | 'treatment' | 'complaint';
  detail: string;
  source: 'deterministic' | 'ai';
}

export interface GuardianRequirement {
  required: boolean;
  /** In the order in which they are shown. */
  reasons: GuardianReason[];
}

export interface GuardianRequirementInput {
  minor: boolean;
  /** Minor first aid: neither its complaint nor an "other" treatment needs consent. */
  isFastTrack?: boolean;
  /** Null when nobody has asked: only a real "no" counts. */
  isAlert: boolean | null;
  chiefComplaint: string | null;
  treatments: { treatmentType: string }[];
  /** Complaints that the completion check has found in the notes. */
  aiComplaintCategories?: string[];
}

/** Whether a guardian has to consent to a minor's care, and why. */
export function evaluateGuardianRequirement(chart: GuardianRequirementInput): GuardianRequirement {
  const reasons = chart.minor ? reasonsFor(chart) : [];
  return { required: reasons.length > 0, reasons };
}

function reasonsFor(chart: GuardianRequirementInput): GuardianReason[] {
  const reasons: GuardianReason[] = [];
  if (chart.isAlert === false) {
    reasons.push({ category: 'not_alert', detail: 'Patient not alert', source: 'deterministic' });
  }
  for (const type of new Set(chart.treatments.map(({ treatmentType }) => treatmentType))) {
    if (!isTrigger(type) || (chart.isFastTrack && type === 'other')) continue;
    reasons.push({ category: 'treatment', detail: TREATMENT_DETAILS[type], source: 'deterministic' });
  }
  if (chart.isFastTrack) return reasons;
  const found = complaintGroups(chart.chiefComplaint ?? '');
  const alsoFound = new Set(chart.aiComplaintCategories?.filter((category) => !found.includes(category)));
  return [
    ...reasons,
    ...found.map((group) => complaintReason(group, 'deterministic')),
    ...[...alsoFound].map((category) => complaintReason(category, 'ai')),
  ];
}

function isTrigger(type: string): type is keyof typeof TREATMENT_DETAILS {
  return Object.hasOwn(TREATMENT_DETAILS, type);
}

function complaintGroups(complaint: string): string[] {
  const text = complaint.toLowerCase();
  const words = new Set(text.split(/[^\p{L}\p{N}]+/u));
  return COMPLAINT_TRIGGERS.filter(
    (trigger) =>
      trigger.stems.some((stem) => text.includes(stem)) || trigger.words?.some((word) => words.has(word)),
  ).map(({ group }) => group);
}

function complaintReason(group: string, source: GuardianReason['source']): GuardianReason {
  return { category: 'complaint', detail: `Chief complaint: ${group}`, source };
}
