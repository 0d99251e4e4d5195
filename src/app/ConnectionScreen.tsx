import { useEffect, useState } from 'react';
import { ActivityIndicator } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Column } from '../components/Box';
import { Button } from '../components/Button';
import { Icon, type IconName } from '../components/Icon';
import { Text } from '../components/Text';
import { useColor, type ColorValue } from '../components/useColor';
import { SUPABASE_URL } from '../services/config';
import { getDataClient } from '../services/supabaseData';

export function ConnectionScreen() {
  const { connection, tryAgain } = useConnection();
  const insets = useSafeAreaInsets();
  return (
    <Column
      fill
      background="background"
      align="center"
      justify="center"
      pad="lg"
      gap="xl"
      style={{ paddingTop: insets.top, paddingBottom: insets.bottom }}
    >
      <Text role="heading" size="hero" weight="bold" color="textHeading">
        Sentrova
      </Text>
      {connection === 'asking' && <Asking />}
      {connection === 'connected' && (
        <Outcome icon="checkmark-circle" color="success" title="Connected" detail={SUPABASE_URL} />
      )}
      {connection === 'unreachable' && (
        <>
          <Outcome
            icon="cloud-offline"
            color="alert"
            title="Can't reach the back end"
            detail={`It should answer at ${SUPABASE_URL}.`}
          />
          <Button label="Try again" onPress={tryAgain} />
        </>
      )}
    </Column>
  );
}

function useConnection() {
  const [connection, setConnection] = useState<'asking' | 'connected' | 'unreachable'>('asking');
  const [attempt, setAttempt] = useState(1);
  useEffect(() => {
    void askBackend().then((answers) => setConnection(answers ? 'connected' : 'unreachable'));
  }, [attempt]);

  function tryAgain() {
    setConnection('asking');
    setAttempt(attempt + 1);
  }
  return { connection, tryAgain };
}

async function askBackend(): Promise<boolean> {
  const request = getDataClient().from('us_states').select('name', { head: true }).limit(1);
  const { error } = await request.retry(false);
  return !error;
}

function Asking() {
  return (
    <Column align="center" gap="sm">
      <ActivityIndicator size="large" color={useColor('textSecondary')} />
      <Text color="textSecondary">Connecting…</Text>
    </Column>
  );
}

interface OutcomeProps {
  icon: IconName;
  color: ColorValue;
  title: string;
  detail: string;
}

function Outcome({ icon, color, title, detail }: OutcomeProps) {
  return (
    <Column align="center" gap="sm" aria-live="polite">
      <Icon name={icon} color={color} size={48} />
      <Text size="title" weight="semiBold" align="center">
        {title}
      </Text>
      <Text color="textSecondary" align="center">
        {detail}
      </Text>
    </Column>
  );
}
