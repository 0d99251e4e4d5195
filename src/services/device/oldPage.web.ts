/**
 * Names the page of the app that was opened or left last in this browser. A page that the browser brings back can tell from
 * this whether another came after it.
 */
const LATEST = 'sentrova_latest_page';
const THIS_PAGE = Math.random().toString(36);

/**
 * Loads an old page again. A browser's "Back" may bring back a page as it was left, with the account of somebody who has
 * signed out on a later page. A user who only visited a page outside the app goes on where they were.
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
