import { isSeen } from './isSeen';

/** How long to wait, since a new screen or section may take the focus itself. */
const UNLESS_TAKEN_MS = 100;

/**
 * Keeps keyboard and screen reader in place when the element with the focus disappears, such as a call that somebody else
 * has closed. The browser would drop the focus. Here it moves next to the lost element, or, when a layer closes, back to
 * where it was opened. Next to the element it never lands on a control, so that a key pressed just then changes nothing.
 */
export function keepFocus(): () => void {
  // The elements that had the focus, the latest last. A touch elsewhere takes the focus from all of them.
  let trail = [document.body];
  let wait: ReturnType<typeof setTimeout>;

  const follow = (target: HTMLElement) => (trail = [...trail.filter((one) => one !== target), target]);
  const followFocus = ({ target }: FocusEvent) => follow(target as HTMLElement);
  const followTouch = () => follow(document.body);

  function goOn(records: MutationRecord[]) {
    const last = trail.at(-1)!;
    const gone = trail.findIndex((one) => !one.isConnected);
    const isLayer = trail.some((one) => !one.isConnected && one.closest('[aria-modal]'));
    const opener = isLayer && trail[gone - 1];
    trail = trail.filter((one) => one.isConnected);
    if (opener) return giveFocus(opener);
    if (document.activeElement !== document.body) return;
    if (!last.isConnected) giveFocus(placeBeside(last, records) ?? trail.findLast(isSeen));
    // A button is disabled while it works, which also takes the focus from it.
    else if (records.some(({ type, target }) => type === 'attributes' && target === last)) giveFocus(last);
  }
  function giveFocus(wanted: HTMLElement | undefined) {
    clearTimeout(wait);
    wait = setTimeout(() => {
      // By now another screen may have opened under the layer.
      const place = wanted && isSeen(wanted) ? wanted : titleShown();
      if (place && isFree(place)) takeFocus(place);
    }, UNLESS_TAKEN_MS);
  }

  const changes = new MutationObserver(goOn);
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ['disabled'] });
  document.addEventListener('focusin', followFocus);
  document.addEventListener('pointerdown', followTouch);
  return () => {
    clearTimeout(wait);
    changes.disconnect();
    document.removeEventListener('focusin', followFocus);
    document.removeEventListener('pointerdown', followTouch);
  };
}

/**
 * Whether the focus may be moved, because the user hasn't gone on yet. When a layer closes, the browser gives the focus to
 * the first control of the one below: that doesn't count as going on.
 */
function isFree(place: HTMLElement): boolean {
  const { activeElement, body } = document;
  if (activeElement === body) return true;
  const isTyping = activeElement?.matches('input, textarea');
  return !isTyping && Boolean(place.closest('[aria-modal]')?.contains(activeElement));
}

const TITLES = 'h1, h2, h3';

const titleShown = () => [...document.querySelectorAll('h1')].find(isSeen);

function placeBeside(gone: Node, records: MutationRecord[]): HTMLElement | undefined {
  const removal = records.find(({ removedNodes }) => [...removedNodes].some((node) => node.contains(gone)));
  if (!removal) return undefined;
  const { target, nextSibling, previousSibling } = removal;
  if (!target.isConnected) return placeBeside(target, records);
  // The whole screen disappeared.
  if ((target as HTMLElement).querySelector('h1')) return undefined;
  const place = [nextSibling, previousSibling, target].find(
    (node): node is HTMLElement =>
      node instanceof HTMLElement && isSeen(node) && node.tabIndex < 0 && node.innerText.trim() !== '',
  );
  // An element that fills most of the screen is new to the user, who begins at its title.
  const isWhole = place && place.clientHeight > window.innerHeight / 2;
  return isWhole ? ([...place.querySelectorAll(TITLES)].find(isSeen) ?? titleShown() ?? place) : place;
}

function takeFocus(element: HTMLElement): void {
  if (!element.hasAttribute('tabindex') && element.tabIndex < 0) {
    element.tabIndex = -1;
    element.addEventListener('blur', () => element.removeAttribute('tabindex'), { once: true });
  }
  element.focus({ preventScroll: true });
}
