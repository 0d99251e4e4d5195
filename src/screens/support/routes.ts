/*
 * Lists the support screens for the navigator, together with the parameters that each one takes.
 * SupportRoutes gives the parameters their types, which the screens use for their props, and
 * supportRoutes supplies the component and options under the same names. A new screen needs an
 * entry in both.
 */
import type { SupportItem } from '@/api/support/items';
import { SUPPORT_SECTION_LABELS, type SupportSection } from '@/api/support/sections';
import { fullScreenModal } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { SupportContentFormScreen } from './editor/SupportContentFormScreen';
import { SupportContentListScreen } from './editor/SupportContentListScreen';
import { SupportContentSectionScreen } from './editor/SupportContentSectionScreen';
import { SupportHubScreen } from './hub/SupportHubScreen';
import { ManualArticleScreen } from './manual/ManualArticleScreen';
import { ManualChapterScreen } from './manual/ManualChapterScreen';
import { UserManualScreen } from './manual/UserManualScreen';
import { ReportScreen } from './report/ReportScreen';
import { AARSurveyScreen } from './survey/AARSurveyScreen';

/** The user who sends a report to the app's makers. */
type Reporter = { levelNumber?: number; reporterName?: string; reporterRole?: string };

export type SupportRoutes = {
  /**
   * The hub and the report can be opened with nothing, and each detail of the reporter is optional
   * too, so a screen needs fallbacks of its own.
   */
  SupportHub: Reporter | undefined;
  SupportContentList: undefined;
  SupportContentSection: { section: SupportSection };
  /** Without an item, the form is for a new one. */
  SupportContentForm: { section: SupportSection; item?: SupportItem };
  UserManual: undefined;
  ManualChapter: { chapterKey: string };
  ManualArticle: { articleId: string };
  /**
   * The campaign selects the questions, while the participant identifies whose answers are sent.
   */
  AARSurvey: { campaignId: string; participantId: string; eventName: string };
  Report: Reporter | undefined;
};

/**
 * Components are given as functions, so a screen is looked up when it is asked for. The survey
 * also has an id made from its participantId, so the surveys of two participations do not count as
 * the same screen.
 */
export const supportRoutes: Routes<SupportRoutes> = {
  SupportHub: { getComponent: () => SupportHubScreen },
  SupportContentList: {
    getComponent: () => SupportContentListScreen,
    options: { title: 'Support Hub Content' },
  },
  SupportContentSection: {
    getComponent: () => SupportContentSectionScreen,
    // The title follows the section in the parameters, so this screen cannot be opened without
    // them.
    options: ({ route }) => ({ title: SUPPORT_SECTION_LABELS[route.params.section] }),
  },
  SupportContentForm: {
    getComponent: () => SupportContentFormScreen,
    options: ({ route }) => ({ title: route.params.item ? 'Edit Item' : 'Add Item' }),
  },
  UserManual: { getComponent: () => UserManualScreen },
  ManualChapter: { getComponent: () => ManualChapterScreen },
  ManualArticle: { getComponent: () => ManualArticleScreen },
  AARSurvey: { getComponent: () => AARSurveyScreen, getId: ({ params }) => params.participantId },
  Report: { getComponent: () => ReportScreen, options: fullScreenModal },
};
