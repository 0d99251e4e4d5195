import { useNavigation } from '@react-navigation/native';
import Constants from 'expo-constants';
import { setStringAsync } from 'expo-clipboard';
import { useEffect, useState } from 'react';

import { getOtaReleaseNotes, type ChangelogEntry } from '../../api/changelog';
import { Badge } from '../../components/Badge';
import { Column, Row } from '../../components/Box';
import { Button } from '../../components/Button';
import { Icon } from '../../components/Icon';
import { ListRow } from '../../components/ListRow';
import { RowGroup } from '../../components/RowGroup';
import { Text } from '../../components/Text';
import { messageOf } from '../../lib/errorText';
import { formatRelativeTime } from '../../lib/relativeTime';
import { showAlert } from '../../services/alert';
import { runningUpdate } from '../../services/appUpdates';
import { colors } from '../../theme/tokens';
import { askToReload, useUpdateCheck } from './updates';

const RELEASE_NOTES_LEVEL = 4;

/** Which app this is, what is new in it, and how to get a newer one. */
export function AboutSection({ userLevel }: { userLevel: number }) {
  const { isEmbedded, id, channel, runtimeVersion, createdAt } = runningUpdate;
  const { isBusy, check } = useUpdateCheck();
  return (
    <Column gap="md">
      <RowGroup title="APPLICATION INFORMATION">
        <ListRow
          icon="phone-portrait-outline"
          iconColor={colors.hvRed}
          title="Version"
          right={<Code text={Constants.expoConfig?.version ?? '1.0.0'} />}
        />
        <ListRow
          icon="cube-outline"
          iconColor={colors.hvRed}
          title="Runtime"
          right={<Code text={runtimeVersion ?? 'Unknown'} />}
        />
        <ListRow
          icon="git-branch-outline"
          iconColor={colors.hvRed}
          title="Channel"
          right={<Code text={channel ?? 'Unknown'} />}
        />
        <ListRow
          icon="layers-outline"
          iconColor={colors.hvRed}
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
          <ListRow
            icon="time-outline"
            iconColor={colors.hvRed}
            title="Published"
            value={formatRelativeTime(createdAt)}
          />
        )}
        {userLevel >= RELEASE_NOTES_LEVEL && <ReleaseNotesRow />}
      </RowGroup>
      <Button kind="secondary" icon="refresh" label="Check for Updates" busy={isBusy} onPress={check} />
      {isEmbedded && (
        <>
          <Button kind="secondary" icon="reload" label="Force Reload App" onPress={askToReload} />
          <Row gap="sm" padX="md">
            <Icon name="information-circle" color="alert" />
            <Text size="note" color="textSecondary" style={{ flex: 1 }}>
              Running embedded version. Tap &quot;Check for Updates&quot; to get the latest features.
            </Text>
          </Row>
        </>
      )}
    </Column>
  );
}

function UpdateIdRow({ id }: { id: string }) {
  async function copy() {
    try {
      await setStringAsync(id);
      showAlert('Copied', 'Update ID copied to clipboard.');
    } catch (error) {
      console.warn('[Settings] Copying the update ID failed:', messageOf(error));
    }
  }
  return (
    <ListRow
      icon="finger-print-outline"
      iconColor={colors.hvRed}
      title="Update ID"
      subtitle={`${id.slice(0, 8)}…${id.slice(-8)}`}
      right={<Icon name="copy-outline" color="textQuiet" />}
      onPress={copy}
    />
  );
}

function ReleaseNotesRow() {
  const { navigate } = useNavigation();
  const [newest, setNewest] = useState<ChangelogEntry | null>();
  useEffect(() => {
    getOtaReleaseNotes().then(setNewest, (error) =>
      console.warn('[Settings] Reading the release notes failed:', messageOf(error)),
    );
  }, []);
  if (newest === undefined) return null;
  return (
    <ListRow
      icon="document-text-outline"
      iconColor={colors.hvRed}
      title="Release Notes"
      subtitle={newest ? `${newest.title}\n${newest.description}` : 'No release notes available.'}
      value="View all"
      onPress={() => navigate('Changelog')}
    />
  );
}

function Code({ text }: { text: string }) {
  return (
    <Text color="textQuiet" style={{ fontFamily: 'monospace' }}>
      {text}
    </Text>
  );
}
