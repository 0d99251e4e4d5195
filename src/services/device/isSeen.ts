/** Whether an element shows and can be reached. What lies under another screen or layer can't. */
export function isSeen(element: Element | null): element is HTMLElement {
  if (!element || element === document.body || element.closest('[inert]')) return false;
  return element.getClientRects().length > 0;
}
