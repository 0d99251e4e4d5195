import { isSeen } from './isSeen';

/** A screen or a part of it that comes next first gets to take the focus itself. */
const UNLESS_TAKEN_MS = 100;

/**
 * When what had the focus goes away, as a call that somebody else has closed, keyboard and reader go on beside it, and
 * where a layer was opened once that has closed. A browser would leave them on nothing. Beside it they land on no control,
 * so that a key pressed just then changes nothing.
 */
export function keepFocus(): () => void {
  // What had the focus, the latest last. A touch elsewhere takes it from all.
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
    // A button is off while it works, which takes the focus from it too.
    else if (records.some(({ type, target }) => type === 'attributes' && target === last)) giveFocus(last);
  }
  function giveFocus(wanted: HTMLElement | undefined) {
    clearTimeout(wait);
    wait = setTimeout(() => {
      // Another screen may have come below the layer.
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

/** Nobody has gone on yet. A layer that is uncovered gives the focus to whatever comes first on it. */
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
  // All of the screen went.
  if ((target as HTMLElement).querySelector('h1')) return undefined;
  const place = [nextSibling, previousSibling, target].find(
    (node): node is HTMLElement =>
      node instanceof HTMLElement && isSeen(node) && node.tabIndex < 0 && node.innerText.trim() !== '',
  );
  // What fills the screen is new to whoever comes there.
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
