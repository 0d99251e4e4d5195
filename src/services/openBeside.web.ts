import { askFirst } from './ask';
import { isAppleBrowser } from './device/appleBrowser';

/** An empty tab, which is still to get its address. */
let waiting: Window | null = null;

/**
 * Opens a web page in a new tab, since in this one it would replace the app. Apple's browsers open a tab only during a tap,
 * so there it waits for an address that the server has yet to give.
 */
export async function openBeside(address: string | Promise<string>): Promise<void> {
  if (typeof address === 'string') openTab(address);
  else if (!isAppleBrowser()) openFound(await address);
  // A second tap opens no second tab.
  else if (waiting?.closed === false) await address;
  else await openWaiting(address);
}

function openTab(address: string): void {
  window.open(address, '_blank', 'noopener');
}

/** Chrome blocks a tab that comes long after the tap on the screen, so then the user is asked for another one. */
function openFound(address: string): void {
  const open = () => openTab(address);
  if (navigator.userActivation?.isActive !== false) open();
  else askFirst('Ready to open', undefined, { yes: 'Open', then: open });
}

async function openWaiting(address: Promise<string>): Promise<void> {
  const tab = (waiting = window.open());
  try {
    const found = await address;
    if (!tab) return;
    // The page in the tab must not reach the app.
    tab.opener = null;
    tab.location.href = found;
  } catch (error) {
    tab?.close();
    throw error;
  } finally {
    waiting = null;
  }
}
