import type { BottomTabBarProps } from '@react-navigation/bottom-tabs';
import { findFocusedRoute } from '@react-navigation/native';
import { StyleSheet, View } from 'react-native';

import { Row } from '@/components/basics/Box';
import { CountBadge } from '@/components/basics/CountBadge';
import { IconButton } from '@/components/basics/IconButton';
import { Logo } from '@/components/basics/Logo';
import { NotificationBell } from '@/components/notifications/NotificationBell';
import { StickyHeader } from '@/components/screen/StickyHeader';
import { ThemeSwitch } from '@/components/basics/ThemeSwitch';
import { useIsTight } from '@/components/basics/useTextRoom';
import { WholeWords } from '@/components/basics/WholeWords';
import { useHeaderState, useHeaderStore, type AppHeaderOptions } from '@/contexts/shell/HeaderProvider';
import { useSchedulingTab } from '@/contexts/shell/SchedulingTabProvider';
import { colors, spacing } from '@/theme/tokens';

import { MyIdButton } from './MyIdButton';
import { tabs, type TabName } from './tabs';

const TITLE = { weight: 'bold', heading: 1, maxFontSizeMultiplier: 1.5 } as const;

/** The header above the screens of all tabs. It shows the title and the buttons that the screen in front asks for. */
export function SharedAppHeader({ state }: Pick<BottomTabBarProps, 'state'>) {
  const header = useHeaderStore();
  const front = findFocusedRoute(state)?.key ?? '';
  const entry = useHeaderState(({ screens }) => screens[front]);
  const isHidden = entry === 'own';
  return (
    <View pointerEvents="box-none" style={[StyleSheet.absoluteFill, isHidden && { opacity: 0 }]}>
      <StickyHeader hasGround={!isHidden} onHeightChange={(headerHeight) => header.change({ headerHeight })}>
        {/* The row keeps its height while the header is hidden, because the other tabs' screens are laid out by it. */}
        <Row
          gap="sm"
          pointerEvents="box-none"
          style={{ minHeight: 48, marginHorizontal: spacing.md - spacing.lg }}
        >
          {!isHidden && <Content tab={state.routes[state.index]!.name as TabName} {...entry} />}
        </Row>
      </StickyHeader>
    </View>
  );
}

function Content({ tab, ...entry }: AppHeaderOptions & { tab: TabName }) {
  const { shiftsSelectedCategory, setShiftsSelectedCategory } = useSchedulingTab();
  const category = tab === 'ShiftsTab' ? shiftsSelectedCategory : null;
  const isTight = useIsTight();
  const title = entry.title ?? category?.title ?? tabs[tab].title;
  const back = entry.back ?? (category ? () => setShiftsSelectedCategory(null) : undefined);
  return (
    <>
      {back ? (
        <IconButton icon="arrow-back" label="Back" onPress={back} />
      ) : (
        title !== '' && <Logo size={32} />
      )}
      <Row fill gap="sm">
        {category ? (
          <>
            <WholeWords fill size="heading" least="label" numberOfLines={2} {...TITLE}>
              {title}
            </WholeWords>
            <CountBadge count={category.count ?? 0} />
          </>
        ) : (
          <WholeWords fill size="headline" least="label" numberOfLines={1} {...TITLE}>
            {title}
          </WholeWords>
        )}
      </Row>
      {/* The Resources tab leads to the settings, which have the theme switch too. */}
      {tab !== 'MoreTab' && !(back && isTight) && <ThemeSwitch />}
      {!entry.back && <NotificationBell place={tab} />}
      {tab === 'MoreTab' && entry.action === undefined && <MyIdButton />}
      {entry.action && (
        <IconButton
          icon={entry.action.icon}
          label={entry.action.accessibilityLabel ?? title}
          onPress={entry.action.onPress}
          color="primaryContrast"
          background={colors.hvRed}
        />
      )}
    </>
  );
}
