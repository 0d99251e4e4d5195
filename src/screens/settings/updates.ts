/*
 * Checks for an update, offers it and, on consent, downloads it and restarts the app; a restart
 * can also be asked for on its own. The check sets `isBusy` and hands it on to the offer and then
 * to the installation, so the flag spans the whole path and not just the first request.
 */
import { useState } from 'react';

import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { downloadUpdate, isUpdateAvailable, reloadApp } from '@/services/device/appUpdates';

/** Looks for a newer version and installs it, if the user agrees. */
export function useUpdateCheck() {
  const [isBusy, setBusy] = useState(false);

  async function check() {
    setBusy(true);
    try {
      if (await isUpdateAvailable()) {
        // Returns before the reset at the end of `check`, so `isBusy` stays true while the
        // question is open. "Later" or a failed installation resets it.
        offer();
        return;
      }
      showAlert('Up to Date', 'You are running the latest version.');
    } catch (error) {
      console.error('[Settings] Update check failed:', messageOf(error));
      showAlert(
        'Update Check Failed',
        'Could not check for updates. Please check your internet connection and try again.',
      );
    }
    setBusy(false);
  }

  function offer() {
    showAlert(
      'Update Available',
      'A new update is available. Would you like to download and install it now?',
      [
        { text: 'Later', style: 'cancel', onPress: () => setBusy(false) },
        { text: 'Update Now', onPress: install },
      ],
    );
  }

  /** Installs the update. Unless that fails, `isBusy` stays true until the app restarts. */
  async function install() {
    showAlert('Downloading', 'Downloading update... The app will restart when ready.');
    try {
      await downloadUpdate();
      await reloadApp();
    } catch (error) {
      console.error('[Settings] Update failed:', messageOf(error));
      showAlert('Update Failed', 'Failed to download the update. Please try again.');
      setBusy(false);
    }
  }

  return { isBusy, check };
}

/**
 * Restarts without checking or downloading first. `reload` catches its own failure and tells the
 * user how to go on by hand.
 */
export function askToReload(): void {
  askFirst('Force Reload', 'This will restart the app and attempt to load the latest update. Continue?', {
    yes: 'Reload',
    then: reload,
  });
}

async function reload(): Promise<void> {
  try {
    await reloadApp();
  } catch (error) {
    console.error('[Settings] Reload failed:', messageOf(error));
    showAlert('Reload Failed', 'Could not reload the app. Please restart manually.');
  }
}
