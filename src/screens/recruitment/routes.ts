/*
 * Declares the parameters that each recruitment screen takes and ties each route name to its
 * component. RecruitmentRoutes is the common source: recruitmentRoutes is typed by it, and a
 * screen such as RequestInterviewScreen derives its props from it by route name. A new screen
 * therefore needs an entry in both, under the same name.
 */
import type { Campaign } from '@/api/recruitment/campaigns';
import type { CandidateFilters } from '@/api/recruitment/candidates';
import type { Routes } from '@/lib/navigation/routes';

import { DuplicateCandidatesScreen } from './DuplicateCandidatesScreen';
import { OnboardCandidateScreen } from './OnboardCandidateScreen';
import { RecruitmentHubScreen } from './RecruitmentHubScreen';
import { CampaignDetailScreen } from './campaigns/CampaignDetailScreen';
import { CampaignEditScreen } from './campaigns/CampaignEditScreen';
import { CampaignListScreen } from './campaigns/CampaignListScreen';
import { CandidateFilterScreen } from './candidates/CandidateFilterScreen';
import { CandidateListScreen } from './candidates/CandidateListScreen';
import { CandidateDetailScreen } from './file/CandidateDetailScreen';
import { NoteEditorScreen } from './file/NoteEditorScreen';
import { StatusPickerScreen } from './file/StatusPickerScreen';
import { InterviewListScreen } from './interviews/InterviewListScreen';
import { InterviewOutcomeScreen } from './interviews/InterviewOutcomeScreen';
import { RequestInterviewScreen } from './interviews/RequestInterviewScreen';

/**
 * A route marked undefined takes no parameters. Renaming a key or changing its parameters affects
 * the screen's props as well as the calls that open it.
 */
export type RecruitmentRoutes = {
  RecruitmentHub: undefined;
  RecruitmentCandidates: undefined;
  RecruitmentCandidateDetail: { candidateId: string };
  RecruitmentCandidateFilter: { current: CandidateFilters };
  RecruitmentStatusPicker: { candidateId: string; currentStatus: string; hasAccount: boolean };
  RecruitmentNoteEditor: { candidateId: string };
  /**
   * The mode decides whether several slots are offered by e-mail or one is booked directly. The
   * name is only displayed, and the screen copes with an empty one; the id is what the requests
   * use.
   */
  RecruitmentRequestInterview: { candidateId: string; candidateName: string; mode: 'request' | 'direct' };
  RecruitmentCampaigns: undefined;
  /**
   * The whole campaign travels in the parameters, whereas a candidate's detail screen gets just an
   * id.
   */
  RecruitmentCampaignDetail: { campaign: Campaign };
  /** Without a campaign, the form is for a new one. */
  RecruitmentCampaignEdit: { campaign?: Campaign } | undefined;
  RecruitmentInterviews: undefined;
  RecruitmentInterviewOutcome: {
    interviewId: string;
    candidateId: string;
    /**
     * Optional, so the screen has to manage without a name.
     */
    candidateName?: string;
    hasEmail: boolean;
  };
  RecruitmentDuplicates: undefined;
  /**
   * Only the id is required. Each of the other fields can be absent, so the screen must not rely
   * on them.
   */
  RecruitmentOnboard: {
    candidateId: string;
    firstName?: string;
    lastName?: string;
    email?: string;
    phone?: string;
    state?: string;
  };
};

/**
 * Each component sits behind a function, so its import is read when the function is called and not
 * while this module is evaluated. That keeps an import cycle between routes and screens from
 * reading a component before it is defined.
 */
export const recruitmentRoutes: Routes<RecruitmentRoutes> = {
  RecruitmentHub: { getComponent: () => RecruitmentHubScreen },
  RecruitmentCandidates: { getComponent: () => CandidateListScreen },
  RecruitmentCandidateDetail: {
    getComponent: () => CandidateDetailScreen,
    // Tells entries of this screen apart by candidate, so opening another candidate counts as a
    // different entry and not as new parameters for the one already open.
    getId: ({ params }) => params.candidateId,
  },
  RecruitmentCandidateFilter: { getComponent: () => CandidateFilterScreen },
  RecruitmentStatusPicker: { getComponent: () => StatusPickerScreen },
  RecruitmentNoteEditor: { getComponent: () => NoteEditorScreen },
  RecruitmentRequestInterview: { getComponent: () => RequestInterviewScreen },
  RecruitmentCampaigns: { getComponent: () => CampaignListScreen },
  RecruitmentCampaignDetail: { getComponent: () => CampaignDetailScreen },
  RecruitmentCampaignEdit: { getComponent: () => CampaignEditScreen },
  RecruitmentInterviews: { getComponent: () => InterviewListScreen },
  RecruitmentInterviewOutcome: { getComponent: () => InterviewOutcomeScreen },
  RecruitmentDuplicates: { getComponent: () => DuplicateCandidatesScreen },
  RecruitmentOnboard: { getComponent: () => OnboardCandidateScreen },
};
