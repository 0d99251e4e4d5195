/** Of this browser's pages of the app, the one that came or went last. A kept page finds here what is so now. */
const LATEST = 'sentrova_latest_page';
const THIS_PAGE = Math.random().toString(36);

/**
 * A browser's back may bring a page back as it was left, with the account of somebody who has signed out on a later page.
 * Then it is loaded anew. Whoever comes back from a page outside the app goes on where they were.
 */
export function renewOldPage(): () => void {
  const mark = () => localStorage.setItem(LATEST, THIS_PAGE);
  const look = ({ persisted }: PageTransitionEvent) => {
    if (!persisted || localStorage.getItem(LATEST) === THIS_PAGE) return;
    document.documentElement.style.display = 'none';
    location.reload();
  };
  mark();
  addEventListener('pagehide', mark);
  addEventListener('pageshow', look);
  return () => {
    removeEventListener('pagehide', mark);
    removeEventListener('pageshow', look);
  };
}
