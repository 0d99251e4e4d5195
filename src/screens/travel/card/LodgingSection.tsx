import { setStringAsync } from 'expo-clipboard';
import { useEffect, useState } from 'react';

import type { TravelLodging } from '@/api/travel/travel';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';

import { Fact, Part } from '../facts';

const COPIED_SHOWN_MS = 2_000;

const KINDS: Partial<Record<string, { icon: string; place: string }>> = {
  rv: { icon: '🚐', place: 'Parking' },
  hotel: { icon: '🏨', place: 'Address' },
};

export function LodgingSection({ lodging }: { lodging: TravelLodging }) {
  const { icon, place } = KINDS[lodging.type ?? ''] ?? { icon: '🏠', place: 'Address' };
  const name = [lodging.label, lodging.spotLabel].filter(Boolean).join(' · ');
  return (
    <Part title="Lodging">
      <Text weight="semiBold" numberOfLines={2} style={{ width: '100%' }}>
        {`${icon} ${name}`}
      </Text>
      <Fact isCode label="Door code" value={lodging.accessCode} />
      <Fact label={place} value={lodging.location} />
      <Fact label="WiFi" value={lodging.wifiSsid}>
        {lodging.wifiPassword && <WifiPassword password={lodging.wifiPassword} />}
      </Fact>
      <Fact label="Good to know" value={lodging.notes} />
    </Part>
  );
}

function WifiPassword({ password }: { password: string }) {
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  return (
    <Touchable
      accessibilityHint="Copies the password"
      onPress={() => void setStringAsync(password).then(() => setCopied(true))}
      style={{ alignSelf: 'flex-start' }}
    >
      <Text size="heading" style={{ fontFamily: 'monospace' }}>
        {password}
      </Text>
      <Text size="note" color={isCopied ? 'success' : 'textSecondary'} aria-live="polite">
        {isCopied ? '✓ copied' : 'tap to copy'}
      </Text>
    </Touchable>
  );
}
