import { comingScreen } from '../../components/comingScreen';
import type { Routes } from '../../lib/routes';

export interface Campaign {
  id: string;
  title: string;
  status: string;
  state: string;
  positions: string[];
  detailsAndRequirements: string;
  clicks: number;
  createdDate: string;
  /** Null for campaigns made in the app. */
  bubbleId: string | null;
  bubbleCandidates: string[];
}

export interface CandidateFilters {
  homeState?: string;
  /** "none" finds those who came through no campaign. */
  campaignId?: string;
  campaignTitle?: string;
  position?: string;
  source?: string;
}

export type RecruitmentRoutes = {
  RecruitmentHub: undefined;
  RecruitmentCandidates: undefined;
  RecruitmentCandidateDetail: { candidateId: string };
  RecruitmentCandidateFilter: { current: CandidateFilters };
  RecruitmentStatusPicker: { candidateId: string; currentStatus: string; hasAccount: boolean };
  RecruitmentNoteEditor: { candidateId: string };
  RecruitmentRequestInterview: { candidateId: string; candidateName: string; mode: 'request' | 'direct' };
  RecruitmentCampaigns: undefined;
  RecruitmentCampaignDetail: { campaign: Campaign };
  /** Without one for a new campaign. */
  RecruitmentCampaignEdit: { campaign?: Campaign } | undefined;
  RecruitmentInterviews: undefined;
  RecruitmentInterviewOutcome: {
    interviewId: string;
    candidateId: string;
    candidateName?: string;
    hasEmail: boolean;
  };
  RecruitmentDuplicates: undefined;
  RecruitmentOnboard: {
    candidateId: string;
    firstName?: string;
    lastName?: string;
    email?: string;
    phone?: string;
    state?: string;
  };
};

export const recruitmentRoutes: Routes<RecruitmentRoutes> = {
  RecruitmentHub: { getComponent: comingScreen },
  RecruitmentCandidates: { getComponent: comingScreen },
  RecruitmentCandidateDetail: { getComponent: comingScreen },
  RecruitmentCandidateFilter: { getComponent: comingScreen },
  RecruitmentStatusPicker: { getComponent: comingScreen },
  RecruitmentNoteEditor: { getComponent: comingScreen },
  RecruitmentRequestInterview: { getComponent: comingScreen },
  RecruitmentCampaigns: { getComponent: comingScreen },
  RecruitmentCampaignDetail: { getComponent: comingScreen },
  RecruitmentCampaignEdit: { getComponent: comingScreen },
  RecruitmentInterviews: { getComponent: comingScreen },
  RecruitmentInterviewOutcome: { getComponent: comingScreen },
  RecruitmentDuplicates: { getComponent: comingScreen },
  RecruitmentOnboard: { getComponent: comingScreen },
};
