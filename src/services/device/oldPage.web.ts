const NEWEST = 'sentrova_newest_page';
const THIS_PAGE = Math.random().toString(36);

/**
 * A browser's back may bring a page back as it was left, with the account of somebody who has signed out on a later page in
 * this tab. Then it is loaded anew. Whoever comes back from a page outside the app goes on where they were.
 */
export function renewOldPage(): () => void {
  sessionStorage.setItem(NEWEST, THIS_PAGE);
  const look = ({ persisted }: PageTransitionEvent) => {
    if (!persisted || sessionStorage.getItem(NEWEST) === THIS_PAGE) return;
    document.documentElement.style.display = 'none';
    location.reload();
  };
  addEventListener('pageshow', look);
  return () => removeEventListener('pageshow', look);
}
