/*
 * Runs the support hub as one screen with a small stack of views of its own: home, a section and a
 * contact. Opening a view pushes it and slides it in from the right, and going back slides it out
 * before it is popped. From the home view, going back leaves the screen. One load serves all the
 * views, and the header's back button and the system's share the same function.
 */
import { useState, type ReactNode } from 'react';
import { Animated, Easing, useWindowDimensions } from 'react-native';

import { contactOf } from '@/api/support/contacts';
import { supportContent, type SupportContent, type SupportItem } from '@/api/support/items';
import { SUPPORT_SECTION_LABELS, type SupportSection } from '@/api/support/sections';
import { Column } from '@/components/basics/Box';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useSystemBack } from '@/components/steps/useSystemBack';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { SupportRoutes } from '../routes';
import { ContactDetail } from './ContactDetail';
import { HomeView } from './HomeView';
import { SectionView } from './SectionView';

/**
 * A section is held by its key, so its items come from the content at each render. A contact is
 * held as the whole item, which remains as a fallback if the content no longer has it.
 */
type SupportHubView =
  { type: 'home' } | { type: 'section'; section: SupportSection } | { type: 'contact'; item: SupportItem };

/**
 * Both movements change only a transform, which the native driver can animate. It couldn't do so
 * with a layout property such as `left`.
 */
const OPEN = { duration: 280, easing: Easing.out(Easing.cubic), useNativeDriver: true };
const CLOSE = { duration: 250, easing: Easing.in(Easing.cubic), useNativeDriver: true };

/** The support hub: whom to call, what to read and what to do. Its sections open within this screen. */
export function SupportHubScreen({ route, navigation }: ScreenProps<SupportRoutes, 'SupportHub'>) {
  const content = useLoaded(supportContent);
  const { views, view: opened, slide, open, goBack } = useViews(navigation.goBack);
  // The header and the detail both use this view and not `opened`, so that they agree when a
  // contact gets a new name.
  const view = asItIsNow(opened, content.data);

  return (
    <Column fill background="background" style={{ overflow: 'hidden' }}>
      <ScreenHeader title={titleOf(view)} onBack={goBack} />
      <Animated.View style={{ flex: 1, transform: [{ translateX: slide }] }}>
        <Page key={views} oldSince={content.oldSince}>
          {view.type === 'home' && (
            <HomeView
              content={content}
              reporter={route.params}
              onOpen={(section) => open({ type: 'section', section })}
            />
          )}
          {view.type === 'section' && (
            <SectionView
              section={view.section}
              content={content}
              onContact={(item) => open({ type: 'contact', item })}
            />
          )}
          {view.type === 'contact' && <ContactDetail item={view.item} />}
        </Page>
      </Animated.View>
    </Column>
  );
}

/** A part of the support hub. It slides in below the header, which stays in place. */
function Page({ oldSince, children }: { oldSince: Date | null; children: ReactNode }) {
  // The empty header takes the place of one inside the sliding part, as the real one is drawn
  // above it.
  return (
    <Screen header={<></>} oldSince={oldSince}>
      {children}
    </Screen>
  );
}

/** A contact may have been changed since it was opened. */
function asItIsNow(view: SupportHubView, content?: SupportContent): SupportHubView {
  // The item is matched by its id. If the content is missing or the contact is gone from it, the
  // copy from the time of opening stays.
  if (view.type !== 'contact') return view;
  return { ...view, item: content?.contacts.find(({ id }) => id === view.item.id) ?? view.item };
}

function titleOf(view: SupportHubView): string {
  if (view.type === 'section') return SUPPORT_SECTION_LABELS[view.section];
  return view.type === 'contact' ? contactOf(view.item).name : 'Support Hub';
}

/** The open parts of the support hub lie on a stack, and the last one shows. */
function useViews(leave: () => void) {
  const { width } = useWindowDimensions();
  const [stack, setStack] = useState<SupportHubView[]>([{ type: 'home' }]);
  const [slide] = useState(() => new Animated.Value(0));

  function open(view: SupportHubView) {
    // The offset is set before the push, so that the new view starts beyond the right edge. In a
    // window 390 wide it runs from 390 to 0.
    slide.setValue(width);
    setStack((held) => [...held, view]);
    Animated.timing(slide, { toValue: 0, ...OPEN }).start();
  }

  function goBack() {
    if (stack.length === 1) return leave();
    // The part is also closed if the next animation interrupts this one.
    Animated.timing(slide, { toValue: width, ...CLOSE }).start(() => {
      // The length is checked again here, since `goBack` can run twice before a pop. With two
      // views, the first callback leaves one, and the second finds one and keeps it.
      setStack((held) => (held.length > 1 ? held.slice(0, -1) : held));
      // All views share this offset, so the one underneath would stay out of sight without the
      // reset.
      slide.setValue(0);
    });
  }
  useSystemBack(stack.length > 1, goBack);

  // The stack starts with the home view and is never emptied, so there is a last entry. Its length
  // is also the `key` of the page, so each push or pop mounts a new page.
  return { views: stack.length, view: stack.at(-1)!, slide, open, goBack };
}
