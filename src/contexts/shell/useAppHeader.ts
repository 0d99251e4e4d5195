import { useRoute } from '@react-navigation/native';
import { useLayoutEffect, useRef } from 'react';

import { useHeaderStore, type AppHeaderOptions, type HeaderStore } from './HeaderProvider';

/** Says what the header above the tabs shows while the calling screen is in front. */
export function useAppHeader(options: AppHeaderOptions): void {
  const header = useHeaderStore();
  const { key } = useRoute();
  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });

  const { title, action, back } = options;
  const icon = action?.icon;
  const accessibilityLabel = action?.accessibilityLabel;
  const hasBack = back !== undefined;
  /** With `null` not even the tab's own button shows. */
  const isBare = action === null;
  // Screens pass new functions whenever they are drawn, so the header takes the latest one when it is pressed.
  useLayoutEffect(
    () =>
      enter(header, key, {
        title,
        action: isBare
          ? null
          : icon && { icon, accessibilityLabel, onPress: () => latest.current.action?.onPress() },
        back: hasBack ? () => latest.current.back?.() : undefined,
      }),
    [header, key, title, icon, accessibilityLabel, hasBack, isBare],
  );
}

/** For a screen of the tabs that draws a header itself. */
export function useHideSharedHeader(): void {
  const header = useHeaderStore();
  const { key } = useRoute();
  useLayoutEffect(() => enter(header, key, 'own'), [header, key]);
}

function enter(header: HeaderStore, key: string, entry: AppHeaderOptions | 'own'): () => void {
  header.change({ screens: { ...header.current().screens, [key]: entry } });
  return () => {
    const { [key]: left, ...screens } = header.current().screens;
    if (left === entry) header.change({ screens });
  };
}
