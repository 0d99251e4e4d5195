/*
 * Shows which build of the app is running and offers ways to update it. The facts come from the
 * running update and the Expo config; a missing one is shown as a fallback text or its row is left
 * out. Two separate facts choose the buttons and the hint: whether the app can update itself, and
 * whether it runs the code embedded in the installed app. The release notes are loaded by their
 * own row, so users below the required level do not cause that read.
 */
import { useNavigation } from '@react-navigation/native';
import { setStringAsync } from 'expo-clipboard';
import Constants from 'expo-constants';

import { releaseNotes } from '@/api/changelog';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { RowGroup } from '@/components/lists/RowGroup';
import { Text } from '@/components/basics/Text';
import { useLoaded } from '@/contexts/data/useLoaded';
import { messageOf } from '@/lib/text/errorText';
import { formatRelativeTime } from '@/lib/time/relativeTime';
import { showAlert } from '@/services/alert';
import { canUpdateItself, runningUpdate } from '@/services/device/appUpdates';

import { SettingsRow } from './SettingsRow';
import { askToReload, useUpdateCheck } from './updates';

/**
 * The lowest level that sees the release notes; level 4 itself is included.
 */
const RELEASE_NOTES_LEVEL = 4;

/** The app's version, and how to update it. */
export function AboutSection({ userLevel }: { userLevel: number }) {
  const { isEmbedded, id, channel, runtimeVersion, createdAt } = runningUpdate;
  const { isBusy, check } = useUpdateCheck();
  // An embedded app that can update itself shows both buttons and a hint to check for updates. One
  // that cannot shows the reload button and is sent back to where it was installed. A running
  // over-the-air update leaves at most the check button.
  return (
    <Column gap="md">
      <RowGroup title="APPLICATION INFORMATION">
        <SettingsRow
          icon="phone-portrait-outline"
          title="Version"
          value={Constants.expoConfig?.version ?? '1.0.0'}
          valueMonospace
        />
        <SettingsRow icon="cube-outline" title="Runtime" value={runtimeVersion ?? 'Unknown'} valueMonospace />
        <SettingsRow icon="git-branch-outline" title="Channel" value={channel ?? 'Unknown'} valueMonospace />
        <SettingsRow
          icon="layers-outline"
          title="Update Type"
          right={
            isEmbedded ? (
              <Badge label="Embedded (Base)" tone="warning" />
            ) : (
              <Badge label="OTA Update" tone="success" />
            )
          }
        />
        {id && !isEmbedded && <UpdateIdRow id={id} />}
        {createdAt && (
          <SettingsRow icon="time-outline" title="Published" value={formatRelativeTime(createdAt)} />
        )}
        {userLevel >= RELEASE_NOTES_LEVEL && <ReleaseNotesRow />}
      </RowGroup>
      {canUpdateItself && (
        <Button kind="secondary" icon="refresh" label="Check for Updates" busy={isBusy} onPress={check} />
      )}
      {isEmbedded && (
        <>
          <Button kind="secondary" icon="reload" label="Force Reload App" onPress={askToReload} />
          <Row gap="sm" padX="md">
            <Icon name="information-circle" color="alert" />
            <Text fill size="note" color="textSecondary">
              {canUpdateItself
                ? 'Running embedded version. Tap "Check for Updates" to get the latest features.'
                : 'To update, go back to where you installed the app.'}
            </Text>
          </Row>
        </>
      )}
    </Column>
  );
}

/**
 * Shows the first and last eight characters to fit the row, while a tap copies the whole id.
 */
function UpdateIdRow({ id }: { id: string }) {
  async function copy() {
    try {
      // Awaited, so that "Copied" is told only once the clipboard has the id. A failure goes to
      // the log.
      await setStringAsync(id);
      showAlert('Copied', 'Update ID copied to clipboard.');
    } catch (error) {
      console.warn('[Settings] Copying the update ID failed:', messageOf(error));
    }
  }
  return (
    <SettingsRow
      icon="finger-print-outline"
      title="Update ID"
      subtitle={`${id.slice(0, 8)}…${id.slice(-8)}`}
      right={<Icon name="copy-outline" color="textQuiet" />}
      onPress={copy}
    />
  );
}

function ReleaseNotesRow() {
  const { navigate } = useNavigation();
  const { data, failed } = useLoaded(releaseNotes);
  // Leaves the row out while the first load runs. After a failure it does appear, so that the
  // changelog can still be opened.
  if (!data && !failed) return null;
  // Taken by position, so the list must come with the latest release first.
  const newest = data?.[0];
  // A failed load is no proof that there are no notes, so the subtitle then stays empty instead of
  // saying so.
  const none = failed ? undefined : 'No release notes available.';
  return (
    <SettingsRow
      icon="document-text-outline"
      title="Release Notes"
      subtitle={newest ? `${newest.title}\n${newest.description}` : none}
      value="View all"
      onPress={() => navigate('Changelog')}
    />
  );
}
