/** Milliseconds since the address was opened, or since the last tap or key. */
export interface Times {
  /** Until the first screen is painted and a tap would be answered. */
  openedAfter: number;
  /** Until the last change in the splash screen's logo, if there is a splash screen. */
  splashPlayedAfter?: number;
}

/**
 * Runs in the page, and waits for the text. A task that is queued after the next frame then runs when the page would answer
 * a tap.
 */
export function watchStart(firstText: string): void {
  let splashPlayedAfter: number | undefined;
  let tappedAt = 0;
  for (const touch of ['pointerdown', 'keydown']) {
    document.addEventListener(touch, () => (tappedAt = performance.now()), { capture: true });
  }
  const observer = new MutationObserver((changes) => {
    if (changes.some(({ target }) => (target as Element).ariaLabel === 'Sentrova')) {
      splashPlayedAfter = performance.now();
    }
    const root = document.getElementById('root');
    if (!root?.textContent.includes(firstText) || document.querySelector('[aria-label="Sentrova"]')) return;
    // The text may be in the page before it is visible. This check needs no layout of the whole page, which would count as
    // the app's work.
    const holders: Element[] = [root];
    let isSeen = false;
    for (const holder of holders) {
      const inner = [...holder.children].filter(({ textContent }) => textContent.includes(firstText));
      holders.push(...inner);
      isSeen ||= inner.length === 0 && holder.checkVisibility({ visibilityProperty: true });
    }
    if (!isSeen) return;
    observer.disconnect();
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => {
        const times: Times = { openedAfter: performance.now() - tappedAt, splashPlayedAfter };
        Object.assign(window, { startTimes: times });
      };
      port2.postMessage(null);
    });
  });
  observer.observe(document, {
    childList: true,
    subtree: true,
    characterData: true,
    attributeFilter: ['style'],
  });
}
