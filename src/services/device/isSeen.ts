/** Whether one can see something of the page, and reach it: what lies under another screen or layer can't be. */
export function isSeen(element: Element | null): element is HTMLElement {
  if (!element || element === document.body || element.closest('[inert]')) return false;
  return element.getClientRects().length > 0;
}
