import { useState } from 'react';
import { Animated, KeyboardAvoidingView, RefreshControl } from 'react-native';

import type { ReportConfirmationRequest } from '@/api/home/reportConfirmations';
import { Column } from '@/components/basics/Box';
import { useColor } from '@/components/basics/useColor';
import { clearOf } from '@/components/screen/clearOf';
import { ScrollToContext, useScrollTo } from '@/components/screen/scrollTo';
import { STICKY_HEADER_FADE_HEIGHT } from '@/components/screen/StickyHeader';
import { useResponsive } from '@/components/screen/useResponsive';
import { CardSheets } from '@/components/shifts/ShiftSheets';
import { useRefresh } from '@/contexts/data/useRefresh';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { changed } from '@/services/data/reads';
import { spacing } from '@/theme/tokens';

import { HomeCards } from './HomeCards';
import { reloadOtherCards } from './otherCards';
import { DashboardHeader } from './page/DashboardHeader';
import { useCollapse } from './page/useCollapse';
import { ConfirmationModal } from './reports/ConfirmationModal';

const MAX_WIDTH = 1200;

/** Home: what somebody needs now. At work it is the console of the event. */
export function DashboardScreen() {
  useHideSharedHeader();
  const { isTablet } = useResponsive();
  const insets = useScreenInsets();
  const spinner = useColor('textMuted');
  const { isRefreshing, refresh } = useRefreshPage();
  const [headerHeight, setHeaderHeight] = useState(100);
  // Kept here, the open report stays open when the cards change their order: a tablet is turned, a shift begins.
  const [reviewed, setReviewed] = useState<ReportConfirmationRequest | null>(null);
  const collapse = useCollapse();
  const { scroller, content, scrollTo } = useScrollTo();
  const margin = isTablet ? spacing.xl : spacing.lg;
  const top = headerHeight + STICKY_HEADER_FADE_HEIGHT;

  return (
    <Column fill background="background">
      <KeyboardAvoidingView behavior="padding" style={{ flex: 1 }}>
        <Animated.ScrollView
          ref={scroller}
          onScroll={collapse.onScroll}
          scrollEventThrottle={16}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
          refreshControl={
            <RefreshControl
              refreshing={isRefreshing}
              onRefresh={refresh}
              title="Pull to refresh"
              titleColor={spinner}
              tintColor={spinner}
              progressViewOffset={top}
            />
          }
          style={clearOf(top, insets.bottom)}
          contentContainerStyle={{
            paddingTop: top,
            paddingBottom: insets.bottom + spacing.xl,
            paddingLeft: insets.left + margin,
            paddingRight: insets.right + margin,
          }}
        >
          <Column ref={content}>
            <ScrollToContext value={scrollTo}>
              <CardSheets>
                <HomeCards collapse={collapse} margin={margin} maxWidth={MAX_WIDTH} onReview={setReviewed} />
              </CardSheets>
            </ScrollToContext>
          </Column>
        </Animated.ScrollView>
      </KeyboardAvoidingView>
      <DashboardHeader
        collapse={collapse}
        margin={margin}
        maxWidth={MAX_WIDTH}
        onHeightChange={setHeaderHeight}
      />
      {reviewed && <ConfirmationModal request={reviewed} onClose={() => setReviewed(null)} />}
    </Column>
  );
}

function useRefreshPage() {
  const { user, refreshProfile } = useAuth();
  const { refreshCurrentShift } = useShift();
  return useRefresh(() => {
    changed('tasks');
    changed('events', 'running');
    if (user?.userId) {
      changed('charts', user.userId);
      changed('marketplace', user.userId, 'reaffirmations');
    }
    if (user?.chatUserId) changed('timesheets', user.chatUserId, 'unfinished');
    reloadOtherCards();
    return Promise.all([refreshCurrentShift(), refreshProfile()]);
  });
}
