import type { SupportItem } from '@/api/support/items';
import { SUPPORT_SECTION_LABELS, type SupportSection } from '@/api/support/sections';
import { coming } from '@/components/screen/coming';
import { fullScreenModal } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

/** Who reports, for what the user sends to the app's makers. */
type Reporter = { levelNumber?: number; reporterName?: string; reporterRole?: string };

export type SupportRoutes = {
  SupportHub: Reporter | undefined;
  SupportContentList: undefined;
  SupportContentSection: { section: SupportSection };
  /** Without an item for a new one. */
  SupportContentForm: { section: SupportSection; item?: SupportItem };
  UserManual: undefined;
  ManualChapter: { chapterKey: string };
  ManualArticle: { articleId: string };
  AARSurvey: { campaignId: string; participantId: string; eventName: string };
  Report: Reporter | undefined;
};

export const supportRoutes: Routes<SupportRoutes> = {
  SupportHub: { getComponent: coming },
  SupportContentList: { getComponent: coming, options: { title: 'Support Hub Content' } },
  SupportContentSection: {
    getComponent: coming,
    options: ({ route }) => ({ title: SUPPORT_SECTION_LABELS[route.params.section] }),
  },
  SupportContentForm: {
    getComponent: coming,
    options: ({ route }) => ({ title: route.params.item ? 'Edit Item' : 'Add Item' }),
  },
  UserManual: { getComponent: coming },
  ManualChapter: { getComponent: coming },
  ManualArticle: { getComponent: coming },
  AARSurvey: { getComponent: coming },
  Report: { getComponent: coming, options: fullScreenModal },
};
