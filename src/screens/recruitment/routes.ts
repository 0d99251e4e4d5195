import type { Campaign } from '@/api/recruitment/campaigns';
import type { CandidateFilters } from '@/api/recruitment/candidates';
import { coming } from '@/components/screen/coming';
import type { Routes } from '@/lib/navigation/routes';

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
  RecruitmentHub: { getComponent: coming },
  RecruitmentCandidates: { getComponent: coming },
  RecruitmentCandidateDetail: { getComponent: coming },
  RecruitmentCandidateFilter: { getComponent: coming },
  RecruitmentStatusPicker: { getComponent: coming },
  RecruitmentNoteEditor: { getComponent: coming },
  RecruitmentRequestInterview: { getComponent: coming },
  RecruitmentCampaigns: { getComponent: coming },
  RecruitmentCampaignDetail: { getComponent: coming },
  RecruitmentCampaignEdit: { getComponent: coming },
  RecruitmentInterviews: { getComponent: coming },
  RecruitmentInterviewOutcome: { getComponent: coming },
  RecruitmentDuplicates: { getComponent: coming },
  RecruitmentOnboard: { getComponent: coming },
};
