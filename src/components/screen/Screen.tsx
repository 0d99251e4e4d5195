import { useLayoutEffect, type ReactNode } from 'react';
import { KeyboardAvoidingView, RefreshControl, ScrollView, useWindowDimensions, View } from 'react-native';

import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { useColor } from '../basics/useColor';
import { OldDataLine } from '../states/OldDataLine';
import { FRAME_WIDTHS } from './frameWidths';
import { ScrollToContext, useScrollTo } from './scrollTo';
import { ClearOfSides } from './ClearOfSides';
import { clearOf } from './clearOf';
import { useWindowTop } from './useWindowTop';

interface ScreenProps {
  /** Usually a ScreenHeader. Without one the content starts below the status bar, or below the header of the tabs. */
  header?: ReactNode;
  /** Stays at the bottom, above the keyboard. */
  footer?: ReactNode;
  /**
   * On a low screen the footer moves to the end of the content, which needs the room. Turning the phone mounts the footer
   * anew, so it may hold no state of its own.
   */
  isFooterMovable?: boolean;
  /** Off for a screen whose content scrolls by itself, or not at all. */
  scroll?: boolean;
  /** Called when the user pulls the screen down. This and the next two properties are what `useLoaded` returns. */
  refresh?: () => void;
  isRefreshing?: boolean;
  /** When the shown data was loaded, if it may be outdated. */
  oldSince?: Date | null;
  /** One of FRAME_WIDTHS. */
  maxWidth?: number;
  /** Names the part that shows now, on a screen that shows one part after the other. Each begins at the top. */
  part?: string;
  children?: ReactNode;
}

/** On a lower screen, a footer would leave too little of a form to see, with text at its usual size. */
const MIN_HEIGHT_FOR_FOOTER = 400;

/** The frame of a whole screen. */
export function Screen({
  header,
  footer: buttons,
  isFooterMovable = false,
  scroll = true,
  refresh,
  isRefreshing = false,
  oldSince,
  maxWidth = FRAME_WIDTHS.text,
  part,
  children,
}: ScreenProps) {
  const insets = useScreenInsets();
  const spinner = useColor('textSecondary');
  const { frame, measure, top } = useWindowTop();
  const { scroller, content, scrollTo } = useScrollTo();
  useLayoutEffect(() => {
    if (part !== undefined) scroller.current?.scrollTo({ y: 0, animated: false });
  }, [part, scroller]);
  const { height, fontScale } = useWindowDimensions();
  const isFooterMoved = isFooterMovable && height / fontScale < MIN_HEIGHT_FOR_FOOTER;
  const footer = !isFooterMoved && buttons;
  const bottom = footer ? 0 : insets.bottom;
  // Under a header that floats, the content begins below it and scrolls away under it.
  const scrollTop = scroll && !header && insets.scrollsUnderTop ? insets.top : 0;

  return (
    <Column ref={frame} fill background="background" onLayout={measure}>
      {header ?? <View style={{ height: insets.top - scrollTop }} />}
      <KeyboardAvoidingView behavior="padding" keyboardVerticalOffset={top} style={{ flex: 1 }}>
        {scroll ? (
          <ScrollView
            ref={scroller}
            keyboardShouldPersistTaps="handled"
            refreshControl={
              refresh && (
                <RefreshControl
                  refreshing={isRefreshing}
                  onRefresh={refresh}
                  tintColor={spinner}
                  progressViewOffset={scrollTop}
                />
              )
            }
            style={clearOf(scrollTop, bottom)}
            contentContainerStyle={{ flexGrow: 1, paddingLeft: insets.left, paddingRight: insets.right }}
          >
            <Column
              ref={content}
              maxWidth={maxWidth}
              pad="md"
              gap="md"
              style={{
                flexGrow: 1,
                paddingTop: scrollTop + spacing.md,
                paddingBottom: bottom + spacing.md,
              }}
            >
              <OldDataLine since={oldSince} />
              <ScrollToContext value={scrollTo}>{children}</ScrollToContext>
              {isFooterMoved && buttons && <Column gap="sm">{buttons}</Column>}
            </Column>
          </ScrollView>
        ) : (
          <ClearOfSides isUnderHeader isOverFooter={Boolean(footer)}>
            <Column fill maxWidth={maxWidth}>
              {children}
            </Column>
          </ClearOfSides>
        )}
        {footer && <Footer maxWidth={maxWidth}>{footer}</Footer>}
      </KeyboardAvoidingView>
    </Column>
  );
}

function Footer({ maxWidth, children }: Pick<ScreenProps, 'maxWidth' | 'children'>) {
  const insets = useScreenInsets();
  return (
    <Column
      background="surface"
      style={{
        paddingLeft: insets.left,
        paddingRight: insets.right,
        borderTopWidth: 1,
        borderTopColor: useColor('divider'),
      }}
    >
      <Column maxWidth={maxWidth} pad="md" gap="sm" style={{ paddingBottom: insets.bottom + spacing.md }}>
        {children}
      </Column>
    </Column>
  );
}
